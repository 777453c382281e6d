import {
  decodePDFRawStream,
  PDFArray,
  type PDFDict,
  type PDFDocument,
  PDFName,
  type PDFObject,
  PDFRawStream,
} from '@cantoo/pdf-lib'
import { utf8Decode } from '../../../common/base/utf8'
import { asName, asText, isDictionary } from '../annotation-values'
import { nameLists } from '../name-tree'
import { hideCovered, type MarkedText } from './covered-words'

const key = (name: string): PDFName => PDFName.of(name)

/** Relationships of attached files that are the document in another form, such as the data of an invoice. */
const otherForms: ReadonlySet<string> = new Set(['Source', 'Data', 'Alternative'])
const betweenWords = /[\s<>"]+/

/**
 * Removes attached files that are the same document in another form, or plain texts with a covered word. All others are
 * documents of their own, and stay like other pages.
 */
export function removeCoveredAttachments({ catalog, context }: PDFDocument, texts: readonly MarkedText[]): void {
  const isSecret = (entry: PDFObject | undefined): boolean => {
    const file = context.lookup(entry)
    if (!isDictionary(file)) return false
    if (otherForms.has(asName(file.lookup(key('AFRelationship'))) ?? '')) return true
    // Long files repeat most words.
    const words = [...new Set(textOf(file).split(betweenWords))].join(' ')
    return hideCovered(words, texts) !== words
  }
  const names = catalog.lookup(key('Names'))
  const named = isDictionary(names) ? [...nameLists(names.lookup(key('EmbeddedFiles')))] : []
  const associated = catalog.lookup(key('AF'))
  const lists = associated instanceof PDFArray ? [...named, associated] : named
  // Most files are in both kinds of lists.
  const secret = new Set([...new Set(lists.flatMap(list => list.asArray()))].filter(isSecret))
  for (const list of lists) {
    for (let index = list.size() - 1; index >= 0; index--) {
      if (!secret.has(list.get(index))) continue
      list.remove(index)
      // The name of a file is before it.
      if (list !== associated && index > 0) list.remove(--index)
    }
  }
}

/** Returns the name, description and content of an attached file. The content is empty if it isn't a plain text. */
function textOf(file: PDFDict): string {
  const names = ['F', 'UF', 'Desc'].map(name => asText(file.lookup(key(name))) ?? '')
  const versions = file.lookup(key('EF'))
  const contents = isDictionary(versions) ? versions.keys().map(name => readText(versions.lookup(name))) : []
  return [...names, ...contents].join(' ')
}

function readText(content: PDFObject | undefined): string {
  if (!(content instanceof PDFRawStream)) return ''
  try {
    const text = utf8Decode(decodePDFRawStream(content).decode())
    return text.includes('\0') ? '' : text
  } catch {
    return ''
  }
}
