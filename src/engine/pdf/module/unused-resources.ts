import { PDFDict, type PDFDocument, PDFName, type PDFObject, PDFPageLeaf, PDFStream } from '@cantoo/pdf-lib'
import { isDictionary } from './annotation-values'
import { contentOfPage, contentOfStream } from './content-tokens'

const key = (name: string): PDFName => PDFName.of(name)

/** Those that can hold pictures and words. */
const kinds = ['XObject', 'Pattern', 'ExtGState', 'Font'] as const
const nameInContent = /\/([^\s\0()<>[\]{}/%]+)/g

/**
 * Many programs write one list of pictures for all pages. So what a page has lost can still be listed by others that never showed it: that
 * goes, too.
 */
export function forgetUnused({ context }: PDFDocument, lost: ReadonlySet<PDFObject>): void {
  const lists = new Map<PDFDict, Set<PDFName>>()
  const names = new Map<PDFObject, readonly PDFName[]>()
  const alwaysUsed = new Set<PDFName>()
  for (const [, object] of context.enumerateIndirectObjects()) {
    const holder = object instanceof PDFStream ? object.dict : object
    if (!(holder instanceof PDFDict)) continue
    const resources = holder instanceof PDFPageLeaf ? holder.Resources() : holder.lookup(key('Resources'))
    const find = (): readonly PDFName[] => {
      const known = names.get(object) ?? namesIn(object)
      names.set(object, known)
      return known
    }
    // Such forms use what the page has.
    if (!isDictionary(resources) && holder.lookup(key('Subtype')) === key('Form')) {
      for (const name of find()) alwaysUsed.add(name)
    }
    for (const kind of isDictionary(resources) ? kinds : []) {
      const list = (resources as PDFDict).lookup(key(kind))
      if (!isDictionary(list)) continue
      const used = lists.get(list) ?? (list.values().some(entry => lost.has(entry)) ? new Set() : undefined)
      if (!used) continue
      lists.set(list, used)
      for (const name of find()) used.add(name)
    }
  }
  for (const [list, used] of lists) {
    for (const [name, entry] of list.entries()) {
      if (lost.has(entry) && !used.has(name) && !alwaysUsed.has(name)) list.delete(name)
    }
  }
}

/** Of a page, a form, a pattern or a font that is drawn. */
function namesIn(object: PDFObject): readonly PDFName[] {
  const glyphs = object instanceof PDFDict ? object.lookup(key('CharProcs')) : undefined
  const contents = isDictionary(glyphs)
    ? glyphs.keys().map(name => contentOfStream(glyphs.lookup(name)))
    : [object instanceof PDFPageLeaf ? contentOfPage(object) : contentOfStream(object)]
  return contents.flatMap(content => Array.from(content.matchAll(nameInContent), ([, name = '']) => key(name)))
}
