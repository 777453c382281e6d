import type { Document } from '../../word/document/document'
import { headerFooterSides } from '../../word/sections/section-props'
import { CJsonReader } from './json-reader'
import { readDocument } from './text/document'

/** The text takes the place of what the document has. Styles that it knows by their names stay its own. */
export function putJsonIn(document: Document, text: string): void {
  const { content, section } = readDocument(new CJsonReader({ document }), JSON.parse(text))
  document.takeOut(0, document.content.length)
  document.putIn(0, content)
  const { lastSection } = document
  if (section) lastSection.settings = section.settings
  for (const side of headerFooterSides) Object.assign(lastSection[side], section?.[side])
}

/** The same for a new document, with all styles of the text. */
export function openJson(document: Document, text: string): void {
  for (const style of document.styles.items.slice()) document.styles.remove(style)
  putJsonIn(document, text)
}

/** What names something: ids are new in each document, and in each plot area. */
const references = new Set([
  ...['id', 'footnote', 'numId', 'abstractNumId', 'styleId', 'master', 'layout', 'spid'],
  ...['pStyle', 'rStyle', 'tblStyle', 'basedOn', 'next', 'link', 'styleLink', 'numStyleLink'],
])
const axes = new Set(['axId', 'crossAx'])
const byId = new Set(['styles', 'num', 'abstractNum'])

/** The same text with ids in the order in which they appear. */
export function withEqualIds(text: string): unknown {
  const numbers = new Map<unknown, string>()
  const numberOf = (id: unknown): string => {
    const known = numbers.get(id) ?? `#${numbers.size}`
    numbers.set(id, known)
    return known
  }
  return JSON.parse(text.replaceAll(/\{[\dA-F]{8}(-[\dA-F]{4}){3}-[\dA-F]{12}\}/g, '{}'), (key, value: unknown) => {
    if (typeof value === 'string' ? references.has(key) : typeof value === 'number' && axes.has(key))
      return numberOf(value)
    if (key === 'axId' && Array.isArray(value)) return value.map(id => (typeof id === 'number' ? numberOf(id) : id))
    return byId.has(key) && typeof value === 'object' && value !== null ? Object.values(value) : value
  })
}
