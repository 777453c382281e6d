import type { PlainObject } from '../base/records/records'
import type { DrawingKind, GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { Shape } from '../drawing/objects/shape'
import type { CParagraphDrawing } from '../../word/text/floating/paragraph-drawing'
import { isObject, textOf } from './json-forms'
import type { CJsonReader } from './json-reader'
import type { CJsonWriter } from './json-writer'

/** How drawings of one kind stand in JSON. */
export interface DrawingForm {
  /** What the record says that it is, unless `write` says something else. */
  readonly type: string
  /** Undefined for a drawing that has no JSON. Its `id` is added. */
  write(writer: CJsonWriter, drawing: GraphicObjectBase): PlainObject | undefined
  /** A drawing that is there, and stands nowhere yet. */
  read(reader: CJsonReader, plain: Readonly<PlainObject>): GraphicObjectBase | undefined
}

const byKind = new Map<DrawingKind, DrawingForm>()
const byType = new Map<string, DrawingForm>()

/** Whoever brings a kind of drawings registers its form. `otherTypes` are read as well. */
export function registerDrawingForm(kind: DrawingKind, form: DrawingForm, otherTypes: readonly string[] = []): void {
  byKind.set(kind, form)
  for (const type of [form.type, ...otherTypes]) byType.set(type, form)
}

/** Undefined for drawings that are only kept. Shapes of kinds without a form are written as plain shapes. */
export function writeDrawing(writer: CJsonWriter, drawing: GraphicObjectBase | undefined): PlainObject | undefined {
  if (!drawing) return undefined
  const form = byKind.get(drawing.kind) ?? (drawing instanceof Shape ? byKind.get('shape') : undefined)
  const plain = form?.write(writer, drawing)
  return plain && { type: form?.type, ...plain, id: drawing.id }
}

/** With a `parent`, the drawing in a text that it belongs to, it is put in there. */
export function readDrawing(
  reader: CJsonReader,
  plain: unknown,
  parent?: CParagraphDrawing,
): GraphicObjectBase | undefined {
  if (!isObject(plain)) return undefined
  return reader.run(() => {
    const drawing = byType.get(textOf(plain.type) ?? '')?.read(reader, plain)
    const id = textOf(plain.id)
    if (id !== undefined) reader.drawingIdMap.set(id, drawing)
    if (parent && drawing) parent.graphic = drawing
    return drawing
  })
}
