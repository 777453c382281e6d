import { PDFArray, PDFDict, type PDFDocument, PDFName, type PDFObject } from '@cantoo/pdf-lib'
import { asName, asText, isDictionary } from '../annotation-values'
import { longTextOf } from '../field-actions-info'
import { nameLists } from '../name-tree'
import { RawObjects } from '../raw-objects'
import { coverText } from './cover-titles'
import { hideCovered, type MarkedText } from './covered-words'

const key = (name: string): PDFName => PDFName.of(name)

/** Relationships of attached files that are the document in another form, such as the data of an invoice. */
const otherForms: ReadonlySet<string> = new Set(['Source', 'Data', 'Alternative'])
const betweenWords = /[\s<>"]+/

/**
 * Removes attached files that are the same document in another form, or plain texts with a covered word. All others are
 * documents of their own, and stay like other pages. Where a page shows the icon of such a file, only the icon stays.
 */
export function removeCoveredAttachments(raw: PDFDocument, texts: readonly MarkedText[]): void {
  const { catalog, context } = raw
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
  const icons = new RawObjects(raw).annotations.flatMap(({ dictionary }) => dictionary.get(key('FS')) ?? [])
  // Most files are in several of these places.
  const secret = new Set([...new Set([...lists.flatMap(list => list.asArray()), ...icons])].filter(isSecret))
  for (const list of lists) {
    for (let index = list.size() - 1; index >= 0; index--) {
      if (!secret.has(list.get(index))) continue
      list.remove(index)
      // The name of a file is before it.
      if (list !== associated && index > 0) list.remove(--index)
    }
  }
  for (const file of icons.filter(icon => secret.has(icon)).map(icon => context.lookup(icon, PDFDict))) {
    file.delete(key('EF'))
    for (const name of nameKeys) coverText(file, key(name), texts)
  }
}

/** Entries with the name and the description of an attached file. */
const nameKeys = ['F', 'UF', 'Desc']

/** Returns the name, description and content of an attached file. The content is empty if it isn't a plain text. */
function textOf(file: PDFDict): string {
  const names = nameKeys.map(name => asText(file.lookup(key(name))) ?? '')
  const versions = file.lookup(key('EF'))
  const contents = isDictionary(versions) ? versions.keys().map(name => readText(versions.lookup(name))) : []
  return [...names, ...contents].join(' ')
}

function readText(content: PDFObject | undefined): string {
  try {
    const text = longTextOf(content) ?? ''
    return text.includes('\0') ? '' : text
  } catch {
    return ''
  }
}
