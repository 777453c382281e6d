import { Matrix2D } from '../../graphics/matrix-2d'
import type { FillBox } from '../../graphics/renderer-base'
import type { ColorContext } from '../format/colors'
import type { DrawingParent } from './drawing-parent'
import { drawingFields } from './drawing-props'
import type { GraphicObjectBase } from './graphic-object-base'

/** Shows a drawing inside another one that isn't a group, stretched to its box or to a part of the box. */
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

  /** Moves the inner drawing to a box, in mm in the outer drawing. By default it fills the outer drawing. */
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
