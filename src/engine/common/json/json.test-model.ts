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

type Records = Readonly<Record<string, Readonly<Record<string, unknown>>>>

/** Styles by their names, and lists as the text names them. Under their ids, they stand in the order in which they were made. */
function ordered({ styles, numbering, ...others }: Record<string, unknown>): Record<string, unknown> {
  const byName = Object.values((styles ?? {}) as Records).toSorted((a, b) => (String(a.name) < String(b.name) ? -1 : 1))
  const { num = {}, abstractNum = {} } = (numbering ?? {}) as Readonly<Record<string, Records>>
  const text = JSON.stringify([others, byName])
  const placeOf = (id: string): number => text.indexOf(`"numId":"${id}"`)
  const lists = Object.keys(num).toSorted((a, b) => placeOf(a) - placeOf(b))
  const definitions = new Set([...lists.map(id => String(num[id]!.abstractNumId)), ...Object.keys(abstractNum)])
  return {
    ...others,
    styles: byName,
    num: lists.map(id => num[id]),
    abstractNum: [...definitions].map(id => abstractNum[id]),
  }
}

/** The same text with ids in the order in which they appear. */
export function withEqualIds(text: string): unknown {
  const numbers = new Map<unknown, string>()
  const numberOf = (id: unknown): string => {
    const known = numbers.get(id) ?? `#${numbers.size}`
    numbers.set(id, known)
    return known
  }
  const plain = ordered(JSON.parse(text.replaceAll(/\{[\dA-F]{8}(-[\dA-F]{4}){3}-[\dA-F]{12}\}/g, '{}')))
  return JSON.parse(JSON.stringify(plain), (key, value: unknown) => {
    if (typeof value === 'string' ? references.has(key) : typeof value === 'number' && axes.has(key))
      return numberOf(value)
    return key === 'axId' && Array.isArray(value)
      ? value.map(id => (typeof id === 'number' ? numberOf(id) : id))
      : value
  })
}
