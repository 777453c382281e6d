import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'

/**
 * New numbers begin above this one, which documents don't reach. Drawings that are read later can therefore keep their
 * numbers.
 */
const firstFreshNumber = 1_000_000

/**
 * The sheet or slide in which a drawing's number is unique. Undefined for drawings in text, which are numbered in the
 * whole document.
 */
export type NumberScope = DrawingParent | undefined

export function scopeOf(parent: DrawingParent | undefined): NumberScope {
  return parent?.drawingParentKind === 'text' ? undefined : parent
}

/** Numbers of the drawings in one file. Connectors refer to drawings by them. */
export class DrawingNumbers {
  private readonly scopes = new Map<NumberScope, Map<number, GraphicObjectBase>>()
  private readonly numbers = new Map<GraphicObjectBase, number>()
  private lastFresh = firstFreshNumber

  /**
   * Returns the drawing's own number, or a new one if another drawing already has it. Further calls return the same
   * number.
   */
  numberOf(drawing: GraphicObjectBase, scope = scopeOf(drawing.parent)): number {
    const known = this.numbers.get(drawing)
    if (known !== undefined) return known
    let drawingsByNumber = this.scopes.get(scope)
    if (!drawingsByNumber) this.scopes.set(scope, (drawingsByNumber = new Map()))
    let { id: number = 0 } = drawing.props.nonVisual.cNvPr
    while (number < 1 || drawingsByNumber.has(number)) number = ++this.lastFresh
    drawingsByNumber.set(number, drawing)
    this.numbers.set(drawing, number)
    return number
  }

  /** Returns the first drawing with that number in `scope`, or undefined if there is none. */
  find(number: number, scope: NumberScope): GraphicObjectBase | undefined {
    return this.scopes.get(scope)?.get(number)
  }
}
