import {
  arrayAsString,
  decodePDFRawStream,
  PDFDict,
  type PDFDocument,
  PDFName,
  PDFNumber,
  PDFRawStream,
  PDFRef,
} from '@cantoo/pdf-lib'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { tokensOf } from './content-tokens'
import { findFragileParts } from './find-fragile-parts'
import { loadRawFile } from './raw-objects'

const key = (name: string): PDFName => PDFName.of(name)
const deepestForm = 10
/** A form shows nothing outside of its box, and these groups have no edge. */
const farAway = 1_000_000

/**
 * Whatever is clipped by letters becomes a form of its own, together with them, and so does what is filled with a pattern: the module
 * forgets such clips and most gradients when it writes a page anew, but leaves forms as they are.
 */
export async function groupFragileParts(
  bytes: Uint8Array<ArrayBuffer>,
  pages: readonly number[],
): Promise<Uint8Array<ArrayBuffer>> {
  const raw = await loadRawFile(bytes, '')
  const known = new Set<PDFRef>()
  for (const index of pages) {
    const { node } = raw.getPage(index)
    const resources = node.Resources()
    if (!resources) continue
    groupInForms(raw, resources, known, 0)
    const refs = node.normalizedEntries().Contents?.asArray() ?? []
    const content = refs.map(ref => textOf(raw.context.lookup(ref))).join('\n')
    const grouped = groupContent(raw, content, resources)
    if (!grouped) continue
    node.set(key('Contents'), raw.context.register(raw.context.flateStream(grouped.content)))
    node.set(key('Resources'), grouped.resources)
  }
  return new Uint8Array(await raw.save({ updateFieldAppearances: false }))
}

function groupInForms(raw: PDFDocument, resources: PDFDict, known: Set<PDFRef>, depth: number): void {
  const objects = resources.lookup(key('XObject'))
  if (!(objects instanceof PDFDict) || depth > deepestForm) return
  for (const ref of objects.values()) {
    const form = raw.context.lookup(ref)
    if (!(ref instanceof PDFRef) || known.has(ref) || !(form instanceof PDFRawStream)) continue
    known.add(ref)
    if (form.dict.lookup(key('Subtype')) !== key('Form')) continue
    const inner = form.dict.lookup(key('Resources'))
    const own = inner instanceof PDFDict ? inner : resources
    if (own !== resources) groupInForms(raw, own, known, depth + 1)
    const grouped = groupContent(raw, textOf(form), own)
    if (!grouped) continue
    const stream = raw.context.flateStream(grouped.content)
    for (const [name, value] of form.dict.entries()) {
      if (!['Length', 'Filter', 'DecodeParms'].includes(name.decodeText())) stream.dict.set(name, value)
    }
    stream.dict.set(key('Resources'), grouped.resources)
    raw.context.assign(ref, stream)
  }
}

/** Each letter is a byte. */
const textOf = (stream: unknown): string =>
  stream instanceof PDFRawStream ? arrayAsString(decodePDFRawStream(stream).decode()) : ''

/** Undefined when there is nothing of that kind. */
function groupContent(
  raw: PDFDocument,
  content: string,
  resources: PDFDict,
): { readonly content: string; readonly resources: PDFDict } | undefined {
  const { context } = raw
  const groups = findFragileParts(content)
  if (groups.length === 0) return undefined
  const own = resources.clone(context)
  const listed = resources.lookup(key('XObject'))
  const objects = listed instanceof PDFDict ? listed.clone(context) : context.obj({})
  own.set(key('XObject'), objects)
  let [grouped, at] = ['', 0]
  for (const { start, end, state, matrix, after } of groups) {
    // Patterns go by the space in which a form begins: that has to be the one that they had before.
    const [there, back] = [matrix, matrix.inverse() ?? new Matrix2D()].map(({ a, b, c, d, e, f }) => [a, b, c, d, e, f])
    const way = there!.map(value => PDFNumber.of(value).toString()).join(' ')
    const text = `${way} cm\n${state}\n${content.slice(start, end)}`
    const BBox = [-farAway, -farAway, farAway, farAway]
    const form = context.flateStream(text, { Type: 'XObject', Subtype: 'Form', BBox, Matrix: back! })
    form.dict.set(key('Resources'), usedResources(raw, resources, text))
    const name = objects.uniqueKey('Part')
    objects.set(name, context.register(form))
    grouped += `${content.slice(at, start)}\n${name.toString()} Do\n${after}\n`
    at = end
  }
  return { content: grouped + content.slice(at), resources: own }
}

/** What others use can be blacked out there, and must not stay here. */
function usedResources(raw: PDFDocument, resources: PDFDict, content: string): PDFDict {
  const { context } = raw
  const tokens = Array.from(tokensOf(content), ({ text }) => text)
  const names = new Set(tokens.filter(text => text.startsWith('/')))
  const shown = new Set(tokens.filter((_, index) => tokens[index + 1] === 'Do'))
  const used = context.obj({})
  for (const [kind, value] of resources.entries()) {
    const entries = context.lookup(value)
    if (!(entries instanceof PDFDict)) continue
    const own = context.obj({})
    for (const text of kind === key('XObject') ? shown : names) {
      const name = key(text.slice(1))
      const entry = entries.get(name)
      if (entry) own.set(name, entry)
    }
    used.set(kind, own)
  }
  return used
}
