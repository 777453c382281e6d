import { objectRegistry } from '../../base/object-registry'
import type { DrawingParent } from './drawing-parent'
import { drawingFields, transformFields } from './drawing-props'
import type { GraphicObjectBase } from './graphic-object-base'
import { CPictureShape } from './picture/picture-shape'
import { CShapeGroup } from './shape/shape-group'

/** Page for tests that counts how often its drawings report a change. */
export class TestPage implements DrawingParent {
  readonly id = objectRegistry.newId()
  drawingParentKind: DrawingParent['drawingParentKind'] = 'slide'
  drawingTransform: DrawingParent['drawingTransform']
  changes = 0

  constructor() {
    objectRegistry.register(this)
  }

  onDrawingChanged(): void {
    this.changes++
  }
}

interface Place {
  readonly x?: number
  readonly y?: number
  readonly width?: number
  readonly height?: number
  readonly rot?: number
  readonly flipH?: boolean
  readonly flipV?: boolean
}

/** Sets the position and size of a drawing, in mm, and adds it to `parent`. */
export function placed<Drawing extends GraphicObjectBase>(
  drawing: Drawing,
  { x = 0, y = 0, width = 10, height = 10, rot, flipH, flipV }: Place = {},
  parent?: DrawingParent,
): Drawing {
  const { offX, offY, extX, extY } = transformFields
  offX.set(drawing, x)
  offY.set(drawing, y)
  extX.set(drawing, width)
  extY.set(drawing, height)
  transformFields.rot.set(drawing, rot)
  transformFields.flipH.set(drawing, flipH)
  transformFields.flipV.set(drawing, flipV)
  drawingFields.deleted.set(drawing, false)
  drawingFields.parent.set(drawing, parent)
  drawing.recalculate()
  return drawing
}

export function placedPicture(frame?: Place, parent?: DrawingParent): CPictureShape {
  return placed(new CPictureShape(), frame, parent)
}

/** Returns a group whose members are enlarged by `scale`. */
export function placedGroup(frame: Place = {}, scale: readonly [x: number, y: number] = [1, 1]): CShapeGroup {
  const group = new CShapeGroup()
  transformFields.chOffX.set(group, 0)
  transformFields.chOffY.set(group, 0)
  transformFields.chExtX.set(group, (frame.width ?? 10) / scale[0])
  transformFields.chExtY.set(group, (frame.height ?? 10) / scale[1])
  return placed(group, frame)
}

/** Returns x and y of three corners of a drawing on the page: upper left, upper right, lower left. */
export function cornersOf({ transform, extX, extY }: GraphicObjectBase): readonly number[] {
  return [
    [0, 0],
    [extX, 0],
    [0, extY],
  ].flatMap(([x = 0, y = 0]) => [transform.mapX(x, y), transform.mapY(x, y)])
}
