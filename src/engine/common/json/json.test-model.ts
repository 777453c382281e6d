import type { Document } from '../../word/document/document'
import { headerFooterSides } from '../../word/sections/section-props'
import { CJsonReader } from './json-reader'
import { readDocument } from './text/document'

/**
 * Replaces the content of a document by that of a JSON text. Styles that the document knows by name are not replaced.
 */
export function putJsonIn(document: Document, text: string): void {
  const { content, section } = readDocument(new CJsonReader({ document }), JSON.parse(text))
  document.takeOut(0, document.content.length)
  document.putIn(0, content)
  const { lastSection } = document
  if (section) lastSection.settings = section.settings
  for (const side of headerFooterSides) Object.assign(lastSection[side], section?.[side])
}

/** Replaces the content and all styles of a new document by those of a JSON text. */
export function openJson(document: Document, text: string): void {
  for (const style of document.styles.items.slice()) document.styles.remove(style)
  putJsonIn(document, text)
}

/** Members that contain ids, which are different in each document. */
const references = new Set([
  'id',
  'footnote',
  'numId',
  'abstractNumId',
  'styleId',
  'master',
  'layout',
  'spid',
  'pStyle',
  'rStyle',
  'tblStyle',
  'basedOn',
  'next',
  'link',
  'styleLink',
  'numStyleLink',
])
/** Members that contain ids of chart axes, which are different in each plot area. */
const axes = new Set(['axId', 'crossAx'])

type Records = Readonly<Record<string, Readonly<Record<string, unknown>>>>

/**
 * Sorts styles by name, and lists by their first use in the text. Otherwise both are in the order in which they were
 * created.
 */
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

/**
 * Parses a JSON text and numbers its ids in the order in which they appear, so that equal documents can be compared.
 */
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
