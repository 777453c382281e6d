import type { PlainObject } from '../base/records/records'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import type { MasterSlide } from '../../slide/model/master-slide'
import type { Slide } from '../../slide/model/slide'
import type { SlideLayout } from '../../slide/model/slide-layout'
import type { BlockElement } from '../../word/text/block-element'
import type { ParagraphItem } from '../../word/text/item-contract'
import { readDrawing } from './drawing-forms'
import { isObject, asText } from './json-forms'
import type { CJsonReader } from './json-reader'
import { readContent, readInline } from './text/content'
import { containerFor, readDocument } from './text/document'

/**
 * An object that can be read from JSON: a drawing, an item of a paragraph, paragraphs and tables, or slides, layouts
 * and masters of a presentation.
 */
export type ReadFromJson =
  | GraphicObjectBase
  | ParagraphItem
  | readonly BlockElement[]
  | MasterSlide
  | SlideLayout
  | readonly Slide[]

type RecordReader = (reader: CJsonReader, plain: Readonly<PlainObject>) => ReadFromJson | undefined

const readers = new Map<string, RecordReader>()

/** Registers a function for a type of record that only some pages support. */
export function registerJsonRecord(type: string, read: RecordReader): void {
  readers.set(type, read)
}

/**
 * Creates a new object from a JSON text, according to its type. The object isn't part of a document yet, and the caller
 * adds it by a recorded change. Returns undefined, without any change, if the text isn't valid JSON or can't be read on
 * its own.
 */
export function readJson(reader: CJsonReader, text: string): ReadFromJson | undefined {
  const plain = parse(text)
  return isObject(plain) ? reader.run(() => readRecord(reader, plain)) : undefined
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

function readRecord(reader: CJsonReader, plain: Readonly<PlainObject>): ReadFromJson | undefined {
  const type = asText(plain.type) ?? ''
  reader.styleNames = isObject(plain.styleNames) ? plain.styleNames : undefined
  reader.listsOf = asText(plain.listsOf)
  const read = readers.get(type)
  if (read) return read(reader, plain)
  switch (type) {
    case 'document':
      return readDocument(reader, plain).content
    case 'docContent':
      return readContent(reader, plain.content, containerFor(reader))
    case 'paragraph':
    case 'table':
    case 'blockLvlSdt':
      return readContent(reader, [plain], containerFor(reader))
    default:
      return readDrawing(reader, plain) ?? readInline(reader, plain, containerFor(reader))
  }
}
