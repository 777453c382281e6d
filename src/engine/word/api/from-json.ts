import type { CJsonReader } from '../../common/json/json-reader'
import { readJson } from '../../common/json/read-json'
import { wrapAll, wrapObject, type ApiObject } from './api-object'

/**
 * Creates the object or objects that a text from `ToJSON` describes. They aren't in any document yet. Returns null for
 * any other text.
 */
export function objectsFromJson(reader: CJsonReader, text: unknown): ApiObject | readonly ApiObject[] | null {
  if (typeof text !== 'string') return null
  const content: object | undefined = readJson(reader, text)
  return Array.isArray(content) ? wrapAll(content) : wrapObject(content)
}
