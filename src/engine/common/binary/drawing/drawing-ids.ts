import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'

/** Above what documents count to, so that drawings which come later keep their numbers. */
const firstFreshNumber = 1_000_000

/** Drawings are numbered in their sheet or slide; those in text in the whole document. */
export type NumberScope = DrawingParent | undefined

export function scopeOf(parent: DrawingParent | undefined): NumberScope {
  return parent?.drawingParentKind === 'text' ? undefined : parent
}

/** The numbers that drawings have in one file, by which connectors name them. */
export class DrawingNumbers {
  private readonly scopes = new Map<NumberScope, Map<number, GraphicObjectBase>>()
  private readonly numbers = new Map<GraphicObjectBase, number>()
  private lastFresh = firstFreshNumber

  /** Always the same: the drawing's own one, or a fresh one where another drawing has that. */
  numberOf(drawing: GraphicObjectBase, scope = scopeOf(drawing.parent)): number {
    const known = this.numbers.get(drawing)
    if (known !== undefined) return known
    let taken = this.scopes.get(scope)
    if (!taken) this.scopes.set(scope, (taken = new Map()))
    let { id: number = 0 } = drawing.props.nonVisual.cNvPr
    while (number < 1 || taken.has(number)) number = ++this.lastFresh
    taken.set(number, drawing)
    this.numbers.set(drawing, number)
    return number
  }

  /** The first drawing with that number. */
  find(number: number, scope: NumberScope): GraphicObjectBase | undefined {
    return this.scopes.get(scope)?.get(number)
  }
}
