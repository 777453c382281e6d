import type { PlainObject } from '../base/records/records'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import type { MasterSlide } from '../../slide/model/master-slide'
import type { Slide } from '../../slide/model/slide'
import type { SlideLayout } from '../../slide/model/slide-layout'
import type { BlockElement } from '../../word/text/block-element'
import type { ParagraphItem } from '../../word/text/item-contract'
import { readDrawing } from './drawing-forms'
import { isObject, textOf } from './json-forms'
import type { CJsonReader } from './json-reader'
import { readContent, readInline } from './text/content'
import { containerFor, readDocument } from './text/document'

/** What a text can become: a drawing, something in a line of text, paragraphs and tables, or pages of a presentation. */
export type ReadFromJson =
  | GraphicObjectBase
  | ParagraphItem
  | readonly BlockElement[]
  | MasterSlide
  | SlideLayout
  | readonly Slide[]

type RecordReader = (reader: CJsonReader, plain: Readonly<PlainObject>) => ReadFromJson | undefined

const readers = new Map<string, RecordReader>()

/** For records that only some pages know. */
export function registerJsonRecord(type: string, read: RecordReader): void {
  readers.set(type, read)
}

/**
 * Makes a new object of a record in JSON, whatever it says that it is. It stands nowhere: whoever places it makes the change.
 * Undefined for a text that is no JSON, or no record that stands alone, with nothing changed.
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
  const type = textOf(plain.type) ?? ''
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
