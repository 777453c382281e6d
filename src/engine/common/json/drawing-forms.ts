import type { PlainObject } from '../base/records/records'
import type { DrawingKind, GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { Shape } from '../drawing/objects/shape/shape'
import type { CParagraphDrawing } from '../../word/text/floating/paragraph-drawing'
import { isObject, asText } from './json-forms'
import type { CJsonReader } from './json-reader'
import type { CJsonWriter } from './json-writer'

/** Converts one kind of drawing to JSON and back. */
export interface DrawingForm {
  /** The `type` of the JSON object, unless `write` returns another one. */
  readonly type: string
  /** Returns the JSON object without its `id`, or undefined for a drawing that can't be written. */
  write(writer: CJsonWriter, drawing: GraphicObjectBase): PlainObject | undefined
  /** Creates a drawing that isn't part of a document yet. */
  read(reader: CJsonReader, plain: Readonly<PlainObject>): GraphicObjectBase | undefined
}

const byKind = new Map<DrawingKind, DrawingForm>()
const byType = new Map<string, DrawingForm>()

/** Registers the JSON format for a kind of drawing. `otherTypes` are further values of `type` that it can read. */
export function registerDrawingForm(kind: DrawingKind, form: DrawingForm, otherTypes: readonly string[] = []): void {
  byKind.set(kind, form)
  for (const type of [form.type, ...otherTypes]) byType.set(type, form)
}

/**
 * Converts a drawing to JSON. Shapes of a kind without a format are written as plain shapes. Returns undefined for
 * other drawings without a format, which the editors only keep for saving.
 */
export function writeDrawing(writer: CJsonWriter, drawing: GraphicObjectBase | undefined): PlainObject | undefined {
  if (!drawing) return undefined
  const form = byKind.get(drawing.kind) ?? (drawing instanceof Shape ? byKind.get('shape') : undefined)
  const plain = form?.write(writer, drawing)
  return plain && { type: form?.type, ...plain, id: drawing.id }
}

/** Reads a drawing. If `parent` is given, the drawing becomes its content. */
export function readDrawing(
  reader: CJsonReader,
  plain: unknown,
  parent?: CParagraphDrawing,
): GraphicObjectBase | undefined {
  if (!isObject(plain)) return undefined
  return reader.run(() => {
    const drawing = byType.get(asText(plain.type) ?? '')?.read(reader, plain)
    const id = asText(plain.id)
    if (id !== undefined) reader.drawingIdMap.set(id, drawing)
    // The number was already added when the properties were read, but `read` may have replaced that drawing with
    // another one.
    const number = drawing?.props.nonVisual.cNvPr.id
    if (drawing && number !== undefined) reader.nvIdMap.set(number, drawing)
    if (parent && drawing) parent.graphic = drawing
    return drawing
  })
}
