import { PDFArray, type PDFDict, type PDFDocument, PDFName, type PDFObject, PDFRef, PDFStream } from '@cantoo/pdf-lib'
import { encodeText, UTF8_CODE_PAGE } from '../../../common/editor/document-io/text-encodings'
import { asName, asText, fileText, isDictionary } from '../annotation-values'
import { longTextOf } from '../field-actions-info'
import { nameLists } from '../name-tree'
import { RawObjects } from '../raw-objects'
import { coverText } from './cover-titles'
import { groupedNumber, hideCovered, type MarkedText } from './covered-words'

const key = (name: string): PDFName => PDFName.of(name)

/** Relationships of attached files that are the document in another form, such as the data of an invoice. */
const otherForms: ReadonlySet<string> = new Set(['Source', 'Data', 'Alternative'])
/** Entries with the name and the description of an attached file. */
const nameKeys = ['F', 'UF', 'Desc']
const wordInFile = new RegExp(`${groupedNumber.source}|[^\\s<>"]+`, 'gu')

/**
 * Removes attached files that are the same document in another form. All others are documents of their own, and stay like
 * other pages, but plain texts lose the covered words.
 */
export function coverAttachments(raw: PDFDocument, texts: readonly MarkedText[]): void {
  const { catalog, context } = raw
  const names = catalog.lookup(key('Names'))
  const named = isDictionary(names) ? [...nameLists(names.lookup(key('EmbeddedFiles')))] : []
  const associated = catalog.lookup(key('AF'))
  const lists = associated instanceof PDFArray ? [...named, associated] : named
  // Pages can show the icon of a file that is in no list.
  const icons = new RawObjects(raw).annotations.map(({ dictionary }) => dictionary.get(key('FS')))
  const files = new Set([...lists.flatMap(list => list.asArray()), ...icons].map(entry => context.lookup(entry)))
  const removed = new Set<PDFObject>()
  for (const file of [...files].filter(isDictionary)) {
    for (const name of nameKeys) coverText(file, key(name), texts)
    if (otherForms.has(asName(file.lookup(key('AFRelationship'))) ?? '')) {
      file.delete(key('EF'))
      removed.add(file)
    } else coverContents(file, texts)
  }
  for (const list of lists) {
    for (let index = list.size() - 1; index >= 0; index--) {
      const entry = list.lookup(index)
      const name = asText(entry) ?? ''
      const coveredName = hideCovered(name, texts)
      if (coveredName !== name) list.set(index, fileText(coveredName))
      if (!entry || !removed.has(entry)) continue
      list.remove(index)
      // The name of a file is before it.
      if (list !== associated && index > 0) list.remove(--index)
    }
  }
}

/** Hides covered words in all versions of an attached file. */
function coverContents(file: PDFDict, texts: readonly MarkedText[]): void {
  const { context } = file
  const versions = file.lookup(key('EF'))
  for (const ref of new Set(isDictionary(versions) ? versions.values() : [])) {
    const content = context.lookup(ref)
    const text = readText(content)
    const covered = coverWords(text, texts)
    if (covered === text || !(content instanceof PDFStream) || !(ref instanceof PDFRef)) continue
    const next = context.flateStream(encodeText(covered, UTF8_CODE_PAGE))
    for (const name of ['Type', 'Subtype', 'Params'].map(key)) {
      const entry = content.dict.get(name)
      if (entry) next.dict.set(name, entry)
    }
    const details = next.dict.lookup(key('Params'))
    if (isDictionary(details)) for (const name of ['Size', 'CheckSum']) details.delete(key(name))
    context.assign(ref, next)
  }
}

function coverWords(text: string, texts: readonly MarkedText[]): string {
  // Long files repeat most words.
  const words = [...new Set(text.match(wordInFile))]
  const covered = hideCovered(words.join('\n'), texts).split('\n')
  const shown = new Map(words.map((word, index) => [word, covered[index]]))
  return text.replace(wordInFile, word => shown.get(word) ?? word)
}

/** Returns the content of a file, or an empty text if it isn't a plain text. */
function readText(content: PDFObject | undefined): string {
  try {
    const text = longTextOf(content) ?? ''
    return text.includes('\0') ? '' : text
  } catch {
    return ''
  }
}
