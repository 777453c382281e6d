import { Matrix2D } from '../../graphics/matrix-2d'
import type { FillBox } from '../../graphics/renderer-base'
import type { ColorContext } from '../format/colors'
import type { DrawingParent } from './drawing-parent'
import { drawingFields } from './drawing-props'
import type { GraphicObjectBase } from './graphic-object-base'

/** Shows a drawing inside of another one, which is no group: it is stretched over the box there, or a part of that. */
export class InnerDrawing implements DrawingParent {
  readonly drawingParentKind = 'sheet'
  readonly shown: GraphicObjectBase
  private readonly outer: GraphicObjectBase
  drawingTransform: Readonly<Matrix2D> | undefined = undefined

  constructor(outer: GraphicObjectBase, shown: GraphicObjectBase) {
    this.outer = outer
    this.shown = shown
  }

  get id(): string {
    return `${this.outer.id} inner`
  }

  get colorContext(): ColorContext | undefined {
    return this.outer.parent?.colorContext
  }

  onDrawingChanged(): void {}

  /** Brings the drawing to its place, in mm in the outer one: by default it fills that. */
  place({ x, y, width, height }: FillBox = { x: 0, y: 0, width: this.outer.extX, height: this.outer.extY }) {
    const { shown } = this
    drawingFields.parent.put(shown, this)
    shown.recalculate()
    this.drawingTransform = new Matrix2D()
      .translate(-shown.x, -shown.y)
      .scale(shown.extX > 0 ? width / shown.extX : 1, shown.extY > 0 ? height / shown.extY : 1)
      .translate(x, y)
      .multiply(this.outer.transform)
    shown.updateTransformMatrix()
    return shown
  }
}
