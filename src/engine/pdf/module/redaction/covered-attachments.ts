import {
  decodePDFRawStream,
  PDFArray,
  type PDFDict,
  type PDFDocument,
  PDFHexString,
  PDFName,
  type PDFObject,
  PDFRawStream,
  PDFRef,
} from '@cantoo/pdf-lib'
import { encodeText, UTF8_CODE_PAGE } from '../../../common/editor/document-io/text-encodings'
import { asName, asText, isDictionary } from '../annotation-values'
import { longTextOf } from '../field-actions-info'
import { namedEntries } from '../name-tree'
import { RawObjects } from '../raw-objects'
import { coverText } from './cover-entries'
import { hideCovered, type MarkedText } from './covered-words'

const key = (name: string): PDFName => PDFName.of(name)

/** Relationships of attached files that are the document in another form, such as the data of an invoice. */
const otherForms: ReadonlySet<string> = new Set(['Source', 'Data', 'Alternative'])
/** Entries with the name and the description of an attached file. */
const nameKeys = ['F', 'UF', 'Desc']
/** Matches codes that are usual in binary files, but not in texts. Those from 80 to 9F are letters in many encodings. */
const binaryCode = /[^\P{Cc}\s\x80-\x9F]/u
/** Matches words. Numbers and names can have blanks between their parts, and names also "van", "de la" and the like. */
const wordInFile = /(?:[^\s<>"]|(?<=[\p{L}\d.])\p{Zs}(?=(?:\p{Ll}+\P{L}){0,2}[\d\p{Lu}]))+/gu

/**
 * Removes attached files that are the same document in another form. All others are documents of their own, and stay like
 * other pages, but plain texts lose the covered words. Returns whether any file was removed.
 */
export function coverAttachments(raw: PDFDocument, texts: readonly MarkedText[]): boolean {
  const { catalog, context } = raw
  const names = catalog.lookup(key('Names'))
  const named = isDictionary(names) ? [...namedEntries(names.lookup(key('EmbeddedFiles')))] : []
  const associated = catalog.lookup(key('AF'))
  const listed = associated instanceof PDFArray ? associated.asArray() : []
  // Pages can show the icon of a file that is in no list.
  const icons = new RawObjects(raw).annotations.map(({ dictionary }) => dictionary.get(key('FS')))
  const files = new Set([...named.map(([, file]) => file), ...listed, ...icons].map(entry => context.lookup(entry)))
  const removed = new Set<PDFObject | undefined>()
  for (const file of [...files].filter(isDictionary)) {
    for (const name of nameKeys) coverText(file, key(name), texts)
    if (!otherForms.has(asName(file.lookup(key('AFRelationship'))) ?? '')) coverContents(file, texts)
    else if (file.delete(key('EF'))) removed.add(file)
  }
  const isKept = (entry: PDFObject): boolean => !removed.has(context.lookup(entry))
  if (listed.length > 0) catalog.set(key('AF'), context.obj(listed.filter(isKept)))
  if (!isDictionary(names) || named.length === 0) return removed.size > 0
  // Names in a tree must be sorted. In UTF-16, the order of their bytes is that of the texts.
  const entries = named
    .filter(([, file]) => isKept(file))
    .map(([name, file]) => [hideCovered(asText(context.lookup(name)) ?? '', texts), file] as const)
    .toSorted(([one], [other]) => (one < other ? -1 : 1))
    .flatMap(([name, file]) => [PDFHexString.fromText(name), file])
  names.set(key('EmbeddedFiles'), context.obj({ Names: entries }))
  return removed.size > 0
}

/** Hides covered words in all versions of an attached file. */
function coverContents(file: PDFDict, texts: readonly MarkedText[]): void {
  const { context } = file
  const versions = file.lookup(key('EF'))
  for (const ref of new Set(isDictionary(versions) ? versions.values() : [])) {
    const content = context.lookup(ref)
    const text = readText(content)
    const covered = coverWords(text, texts)
    if (covered === text || !(content instanceof PDFRawStream) || !(ref instanceof PDFRef)) continue
    const next = context.flateStream(encodeLike(decodePDFRawStream(content).decode(), text, covered))
    for (const name of ['Type', 'Subtype', 'Params'].map(key)) {
      const entry = content.dict.get(name)
      if (entry) next.dict.set(name, entry)
    }
    const details = next.dict.lookup(key('Params'))
    if (isDictionary(details)) for (const name of ['Size', 'CheckSum']) details.delete(key(name))
    context.assign(ref, next)
  }
}

/**
 * Encodes a text with covered words in UTF-8. If `bytes`, the file with the original text, has an unknown encoding, each
 * byte was read as a letter. There, covered bytes become "*", and all others stay.
 */
function encodeLike(bytes: Uint8Array, text: string, covered: string): Uint8Array {
  const isUnknown = bytes.length === text.length && /[^\0-\x7F]/.test(text)
  if (!isUnknown) return encodeText(covered, UTF8_CODE_PAGE)
  return bytes.map((byte, index) => (covered[index] === text[index] ? byte : '*'.charCodeAt(0)))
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
    return binaryCode.test(text) ? '' : text
  } catch {
    return ''
  }
}
