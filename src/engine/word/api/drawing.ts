import { DrawingLock } from '../../common/base/constants/drawing-codes'
import { emuPerMillimetre } from '../../common/base/constants/units'
import { history } from '../../common/base/history/history'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { createPicture as makePicture } from '../../common/drawing/control/commands/drawing-builders'
import { textOf } from '../../common/drawing/control/text/text-target'
import { createPlainShapeStyle } from '../../common/drawing/format/shape-styles'
import { getLock, setLock } from '../../common/drawing/objects/drawing-locks'
import { drawingFields, shapeFields, transformFields } from '../../common/drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import {
  addDraftText,
  addTextContent,
  createShape as makeShape,
} from '../../common/drawing/objects/shape/shape-factory'
import { CTableFrame } from '../../common/drawing/objects/table-frame'
import { isKnownImage } from '../../common/images/image-addresses'
import { keepPictureData } from '../../common/images/user-pictures'
import { writeDrawing } from '../../common/json/drawing-forms'
import '../../common/json/drawings'
import { writeJson } from '../../common/json/write-json'
import { ApiObject, positiveOr, registerApiClass, textOr, wrapObject } from './api-object'
import { ApiDocumentContent } from './document-content'
import { ApiFill, ApiStroke, fillOr, strokeOr } from './fill'
import { change, scriptEditing } from './script-change'

/** Default width and height of new drawings, in EMU. */
const usualSize = 914_400

/** Drawing for scripts, such as a shape, a picture, a chart or a group. Its lengths are in EMU. */
export class ApiDrawing extends ApiObject<GraphicObjectBase> {
  protected readonly kindName: string = 'drawing'

  SetSize(width: unknown, height: unknown): boolean {
    const drawing = this.element
    const [extX, extY] = [positiveOr(width, 0) / emuPerMillimetre, positiveOr(height, 0) / emuPerMillimetre]
    if (extX === 0 || extY === 0) return false
    return change([drawing], false, () => {
      const { setSize } = scriptEditing().drawings
      if (setSize && !drawing.group) {
        setSize(drawing, extX, extY)
        return true
      }
      setTransformSize(drawing, extX, extY)
      drawing.parent?.onDrawingResized?.(drawing)
      return true
    })
  }

  SetFill(fill: unknown): boolean {
    const drawing = this.element
    if (!(fill instanceof ApiFill)) return false
    return change([drawing], false, () => {
      shapeFields.fill.set(drawing, fill.element)
      return true
    })
  }

  SetStroke(stroke: unknown): boolean {
    const drawing = this.element
    if (!(stroke instanceof ApiStroke)) return false
    return change([drawing], false, () => {
      shapeFields.ln.set(drawing, stroke.element)
      return true
    })
  }

  /** Returns whether a lock is on, or null if it isn't set. */
  GetLock(name: unknown): boolean | null {
    const lock = lockNamed(name)
    return (lock && getLock(this.element, lock)) ?? null
  }

  SetLock(name: unknown, isOn: unknown): boolean {
    const drawing = this.element
    const lock = lockNamed(name)
    if (!lock || typeof isOn !== 'boolean') return false
    return change([drawing], false, () => {
      setLock(drawing, lock, isOn)
      return true
    })
  }

  /** Returns the text inside a drawing, or null if it can't contain any. A shape without text gets an empty one. */
  GetContent(): ApiDocumentContent | null {
    const drawing = this.element
    const text = textOf(drawing)
    if (text) return new ApiDocumentContent(text)
    if (!(drawing instanceof Shape)) return null
    // Changes of copied documents aren't recorded, and only recorded ones add a draft to its shape.
    return change(
      [drawing],
      null,
      () => new ApiDocumentContent((history.isOn() ? addDraftText : addTextContent)(drawing)),
    )
  }

  /** Returns the table of a drawing. Only tables on slides are drawings. */
  GetTable(): ApiObject | null {
    return this.element instanceof CTableFrame ? wrapObject(this.element.table) : null
  }

  /** Returns a copy that isn't in any document yet. */
  Copy(): ApiObject | null {
    return wrapObject(runWithoutHistory(() => this.element.copy()))
  }

  Remove(): boolean {
    const drawing = this.element
    return change([drawing], false, () => scriptEditing().drawings.remove(drawing))
  }

  ToJSON(): string {
    return writeJson(writer => writeDrawing(writer, this.element))
  }

  /** Makes the drawing a placeholder. This works only on slides. */
  SetPlaceholder(placeholder: unknown): boolean {
    const drawing = this.element
    return change([drawing], false, () => scriptEditing().drawings.setPlaceholder?.(drawing, placeholder) ?? false)
  }

  /**
   * Moves the drawing without changing its size. This works only on sheets. The arguments are the column, the offset in
   * it, the row, and the offset in it. Offsets are in EMU.
   */
  SetPosition(...position: readonly unknown[]): boolean {
    const drawing = this.element
    return change([drawing], false, () => scriptEditing().drawings.setPosition?.(drawing, position) ?? false)
  }

  // Only for drawings in text documents. Other editors refuse these calls.

  SetWrappingStyle(name: unknown): boolean {
    const drawing = this.element
    return change([drawing], false, () => scriptEditing().drawings.setWrappingStyle(drawing, name))
  }

  /** Adds a break "before" or "after" the drawing. `kind` is 0 for a page break and 1 for a line break. */
  AddBreak(kind: unknown, position: unknown): boolean {
    const drawing = this.element
    return change([drawing], false, () => scriptEditing().drawings.addBreak(drawing, kind, position))
  }
}

/** Changes the width and height of a drawing, in mm. */
export function setTransformSize(drawing: GraphicObjectBase, width: number, height: number): void {
  transformFields.extX.set(drawing, width)
  transformFields.extY.set(drawing, height)
}

function lockNamed(name: unknown): keyof typeof DrawingLock | undefined {
  return Object.keys(DrawingLock).find((lock): lock is keyof typeof DrawingLock => lock === name)
}

export class ApiShape extends ApiDrawing {
  protected override readonly kindName = 'shape'
}

export class ApiImage extends ApiDrawing {
  protected override readonly kindName = 'image'
}

export class ApiGroup extends ApiDrawing {
  protected override readonly kindName = 'group'
}

registerApiClass(element => {
  if (!(element instanceof GraphicObjectBase)) return undefined
  if (element.kind === 'group') return new ApiGroup(element)
  if (element.kind === 'shape' || element.kind === 'connector') return new ApiShape(element)
  // Charts are registered in a file of their own.
  if (element.kind === 'chart') return undefined
  return element.kind === 'picture' ? new ApiImage(element) : new ApiDrawing(element)
})

/** Creates a shape. It isn't recorded for undo until it is added to a document. */
export function createShape(
  preset?: unknown,
  width?: unknown,
  height?: unknown,
  fill?: unknown,
  stroke?: unknown,
): ApiShape {
  const { kind, document } = scriptEditing()
  const isWordShape = kind === 'word'
  return runWithoutHistory(() => {
    const size = {
      width: positiveOr(width, usualSize) / emuPerMillimetre,
      height: positiveOr(height, usualSize) / emuPerMillimetre,
    }
    const shape = makeShape(textOr(preset, 'rect'), { x: 0, y: 0, ...size }, { theme: document?.theme, isWordShape })
    drawingFields.deleted.set(shape, false)
    if (isWordShape) addTextContent(shape)
    shapeFields.fill.set(shape, fillOr(fill))
    // In the usual style text is white, and couldn't be read without a fill.
    if (!(fill instanceof ApiFill)) drawingFields.style.set(shape, createPlainShapeStyle())
    shapeFields.ln.set(shape, strokeOr(stroke))
    return new ApiShape(shape)
  })
}

/**
 * Returns the id of a picture, which has to be picture data or already in the document. Other addresses are refused,
 * because a script that could load them could also send data.
 */
export function pictureNamed(address: unknown): string | undefined {
  if (typeof address !== 'string' || address === '') return undefined
  return keepPictureData(address) ?? (isKnownImage(address) ? address : undefined)
}

export function createPicture(address: unknown, width: unknown, height: unknown): ApiImage | null {
  const picture = pictureNamed(address)
  if (picture === undefined) return null
  const [across, down] = [positiveOr(width, usualSize), positiveOr(height, usualSize)]
  return runWithoutHistory(() => new ApiImage(makePicture(picture, across / emuPerMillimetre, down / emuPerMillimetre)))
}
