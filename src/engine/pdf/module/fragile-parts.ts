import {
  decodePDFRawStream,
  PDFDict,
  type PDFDocument,
  PDFName,
  PDFNumber,
  PDFRawStream,
  PDFRef,
} from '@cantoo/pdf-lib'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import { loadRawFile } from './raw-objects'

const key = (name: string): PDFName => PDFName.of(name)
/** From this rendering mode on, letters are a clip for what comes after them. */
export const firstClippingMode = 4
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
    node.set(key('Contents'), raw.context.register(raw.context.flateStream(latin1(grouped.content))))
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
    const stream = raw.context.flateStream(latin1(grouped.content))
    for (const [name, value] of form.dict.entries()) {
      if (!['Length', 'Filter', 'DecodeParms'].includes(name.decodeText())) stream.dict.set(name, value)
    }
    stream.dict.set(key('Resources'), grouped.resources)
    raw.context.assign(ref, stream)
  }
}

const textOf = (stream: unknown): string =>
  stream instanceof PDFRawStream
    ? Array.from(decodePDFRawStream(stream).decode(), code => String.fromCharCode(code)).join('')
    : ''
const latin1 = (text: string): Uint8Array => Uint8Array.from(text, letter => letter.charCodeAt(0))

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
    const form = context.flateStream(latin1(text), { Type: 'XObject', Subtype: 'Form', BBox, Matrix: back! })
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
    const isUsed = kind === key('XObject') ? shown : names
    for (const [name, entry] of entries.entries()) if (isUsed.has(name.toString())) own.set(name, entry)
    used.set(kind, own)
  }
  return used
}

interface FragilePart {
  readonly start: number
  readonly end: number
  /** The operators before it that say how it is painted. Not all readers hand that on to forms. */
  readonly state: string
  /** From its space to the one in which the content begins. */
  readonly matrix: Matrix2D
  /** What it has set for all that follows. */
  readonly after: string
}

interface Level {
  readonly start: number
  /** The last operator of each kind, in the order in which they came. */
  readonly state: Map<string, string>
  readonly matrix: Matrix2D
  mode: number
  isClipped: boolean
  readonly patterns: { fill: boolean; stroke: boolean }
}

/** Opacity and the like isn't among them: it belongs to the whole form. */
const stateOperators = new Set('w J j M d i ri CS cs SC SCN sc scn G g RG rg K k Tc Tw Tz TL Tf Tr Ts'.split(' '))
const fillColors = new Set('cs sc scn g rg k'.split(' '))
const strokeColors = new Set('CS SC SCN G RG K'.split(' '))
const showOperators = new Set(['Tj', 'TJ', "'", '"'])
const fills = new Set('f F f* B B* b b*'.split(' '))
const strokes = new Set('S s B B* b b*'.split(' '))

const stateOf = (level: Level | undefined): string => [...(level?.state.values() ?? [])].join('\n')

/**
 * Where letters are a clip, all from saving the state to restoring it; of what is filled with a pattern, the path or the text alone.
 * None lies in another.
 */
function findFragileParts(content: string): readonly FragilePart[] {
  const found: FragilePart[] = []
  const patterns = { fill: false, stroke: false }
  const state = new Map([['Tr', '0 Tr']])
  const levels: Level[] = [{ start: 0, state, matrix: new Matrix2D(), mode: 0, isClipped: false, patterns }]
  const close = (end: number): void => {
    const { start, isClipped } = levels.pop()!
    if (!isClipped) return
    while ((found.at(-1)?.start ?? -1) >= start) found.pop()
    const around = levels.at(-1)
    found.push({ start, end, state: stateOf(around), matrix: around?.matrix.copy() ?? new Matrix2D(), after: '' })
  }
  let operands: string[] = []
  let operandStart = 0
  let path: { readonly start: number; isClip: boolean } | undefined
  let words:
    | { readonly start: number; readonly state: string; readonly changes: string[]; hasPattern: boolean }
    | undefined
  for (const { text, start, end } of tokensOf(content)) {
    const level = levels.at(-1)!
    if (operands.length === 0) operandStart = start
    if (!isOperator.test(text)) {
      operands.push(text)
      continue
    }
    if (text === 'q') {
      const { mode, matrix } = level
      const own = { state: new Map(level.state), matrix: matrix.copy(), patterns: { ...level.patterns } }
      levels.push({ start, mode, isClipped: false, ...own })
    } else if (text === 'Q' && levels.length > 1) close(end)
    else if (text === 'cm') level.matrix.multiply(new Matrix2D(...operands.map(Number)), 'prepend')
    else if (text === 'Tr') level.mode = Number(operands.at(-1))
    else if (text === 'BT') {
      // As a clip for nothing they are known as what can't be changed.
      const state = `${stateOf(level)}\n${(level.mode % firstClippingMode) + firstClippingMode} Tr`
      words = { start, state, changes: [], hasPattern: false }
    } else if (text === 'ET') {
      if (words?.hasPattern) {
        const after = [...words.changes, stateOf(level)].join('\n')
        found.push({ start: words.start, end, state: words.state, matrix: level.matrix.copy(), after })
      }
      words = undefined
    } else if (text === 'gs') words?.changes.push([...operands, text].join(' '))
    else if (showOperators.has(text)) {
      if (level.mode >= firstClippingMode) level.isClipped = true
      if (words && (level.patterns.fill || level.patterns.stroke)) words.hasPattern = true
    } else if (text === 'm' || text === 're') path ??= { start: operandStart, isClip: false }
    else if (path && (text === 'W' || text === 'W*')) path.isClip = true
    else if (text === 'n') path = undefined
    else if (fills.has(text) || strokes.has(text)) {
      const { fill, stroke } = level.patterns
      const hasPattern = (fill && fills.has(text)) || (stroke && strokes.has(text))
      // A path that is a clip as well has to stay for what follows.
      if (path && !path.isClip && hasPattern) {
        found.push({ start: path.start, end, state: stateOf(level), matrix: level.matrix.copy(), after: '' })
      }
      path = undefined
    }
    const isPattern = (operands.at(-1) ?? '').startsWith('/') && text.toLowerCase() === 'scn'
    if (fillColors.has(text)) level.patterns.fill = isPattern
    if (strokeColors.has(text)) level.patterns.stroke = isPattern
    if (stateOperators.has(text)) {
      // The last one counts, and comes after those that it builds on.
      level.state.delete(text)
      level.state.set(text, [...operands, text].join(' '))
    }
    operands = []
  }
  while (levels.length > 0) close(content.length)
  return found
}

const isOperator = /^(?!(?:true|false|null)$)[A-Za-z'"]/
const token = /%[^\r\n]*|\(|<<|>>|<[^>]*>|[[\]{})]|\/?[^\s\0()<>[\]{}/%]+|\//g
const endOfPicture = /[\s\0]EI(?=[\s\0]|$)/g

interface Token {
  readonly text: string
  readonly start: number
  readonly end: number
}

/** Without comments and the bytes of pictures. */
function* tokensOf(content: string): Generator<Token> {
  let at = 0
  for (;;) {
    token.lastIndex = at
    const match = token.exec(content)
    if (!match) return
    const start = match.index
    at = match[0] === '(' ? endOfString(content, start) : start + match[0].length
    if (match[0].startsWith('%')) continue
    yield { text: content.slice(start, at), start, end: at }
    if (match[0] !== 'ID') continue
    endOfPicture.lastIndex = at
    at = endOfPicture.exec(content) ? endOfPicture.lastIndex : content.length
  }
}

function endOfString(content: string, start: number): number {
  let depth = 0
  for (let at = start; at < content.length; at++) {
    const letter = content[at]
    if (letter === '\\') at++
    else if (letter === '(') depth++
    else if (letter === ')' && --depth === 0) return at + 1
  }
  return content.length
}
