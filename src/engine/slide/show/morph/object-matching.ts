/** Finds the drawings of two slides that show the same object. */
import { groupBy } from '../../../common/base/groups'
import type { CChartDrawing } from '../../../common/charts/model/chart-drawing'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../../common/drawing/objects/shape/shape-group'
import { CTableFrame } from '../../../common/drawing/objects/table-frame'
import { getText } from '../../../word/text/paragraph/paragraph-text'
import { placeholderOf } from '../../model/placeholders'

/** Drawings of the new slide, each with the drawing of the old slide that turns into it. */
export type DrawingPairs = ReadonlyMap<GraphicObjectBase, GraphicObjectBase>

/** Beginning of a drawing name that users choose to pair it with the drawing of the same name on the other slide. */
const wantedName = '!!'

const nameOf = ({ props }: GraphicObjectBase): string => props.nonVisual.cNvPr.name ?? ''

export function textOfDrawing(drawing: GraphicObjectBase): string {
  return (drawing.getParagraphs?.() ?? []).map(paragraph => getText(paragraph)).join('\n')
}

export function pairDrawings(before: readonly GraphicObjectBase[], after: readonly GraphicObjectBase[]): DrawingPairs {
  const matching = new ObjectMatching()
  const byForm = groupBy(after, formOf)
  for (const from of before) {
    const form = formOf(from)
    if (form !== undefined) matching.findPartner(from, byForm.get(form) ?? [])
  }
  return matching.pairs
}

type Couple = readonly [from: GraphicObjectBase, to: GraphicObjectBase]

class ObjectMatching {
  readonly pairs = new Map<GraphicObjectBase, GraphicObjectBase>()
  /** Possible partners for each drawing of the old slide. */
  private readonly candidates = new Map<GraphicObjectBase, readonly GraphicObjectBase[]>()
  private readonly texts = new Map<GraphicObjectBase, string>()

  /** Finds a partner for a drawing of the old slide. `alike` has the drawings of the new slide with the same form. */
  findPartner(from: GraphicObjectBase, alike: readonly GraphicObjectBase[]): void {
    const noted: GraphicObjectBase[] = []
    let best: GraphicObjectBase | undefined
    for (const to of alike) {
      const better = this.matchScore(from, to, best)
      if (better !== best) noted.push(to)
      best = better
    }
    this.candidates.set(from, noted)
    if (!best) return
    const rival = this.pairs.get(best)
    // A drawing that loses its partner takes its other candidates that are free.
    const others = (rival && this.candidates.get(rival)) ?? []
    for (const to of others) if (rival && !this.pairs.has(to)) this.pairs.set(to, rival)
    this.pairs.set(best, from)
  }

  /** Returns the better partner for a drawing of the old slide: `candidate`, or `best`, the best one so far. */
  private matchScore(
    from: GraphicObjectBase,
    candidate: GraphicObjectBase,
    best: GraphicObjectBase | undefined,
  ): GraphicObjectBase | undefined {
    const rival = this.pairs.get(candidate)
    // Charts and tables don't take the partner of another drawing.
    const keepsRival = from.kind === 'chart' || from.kind === 'tableFrame'
    if (rival && (keepsRival || !this.isNearer([from, candidate], [rival, candidate]))) return best
    return !best || this.isNearer([from, candidate], [from, best]) ? candidate : best
  }

  /** Whether the first couple matches better. Compares names, then texts, places and sizes. */
  private isNearer(couple: Couple, other: Couple): boolean {
    for (const distance of this.distances) {
      const difference = distance(...couple) - distance(...other)
      if (Math.abs(difference) > 1e-3) return difference < 0
    }
    return false
  }

  private readonly distances: readonly ((...couple: Couple) => number)[] = [
    (from, to) => (nameOf(from) === nameOf(to) ? 0 : 1),
    (from, to) => (this.textOf(from) === this.textOf(to) ? 0 : 1),
    ({ bounds: one }, { bounds: other }) =>
      Math.hypot(one.x + one.w / 2 - other.x - other.w / 2, one.y + one.h / 2 - other.y - other.h / 2),
    (from, to) => Math.abs(from.extX - to.extX) + Math.abs(from.extY - to.extY),
  ]

  private textOf(drawing: GraphicObjectBase): string {
    const text = this.texts.get(drawing) ?? textOfDrawing(drawing)
    this.texts.set(drawing, text)
    return text
  }
}

/** Returns a key that is equal for drawings that can become each other, or undefined if the drawing can't be paired. */
function formOf(drawing: GraphicObjectBase): string | undefined {
  const { kind } = drawing
  const name = nameOf(drawing)
  return name.startsWith(wantedName) ? JSON.stringify([kind, name]) : lookOf(drawing)
}

function lookOf(drawing: GraphicObjectBase): string | undefined {
  const { kind } = drawing
  const look = (...parts: readonly unknown[]): string => JSON.stringify([kind, parts])
  if (drawing instanceof CShapeGroup) {
    const members = drawing.spTree.map(lookOf)
    return members.includes(undefined) ? undefined : look(...members)
  }
  if (drawing instanceof CTableFrame) return look(drawing.table?.rows.length, drawing.table?.grid.length)
  if (kind === 'chart') return look(...plotsOf(drawing))
  if (kind === 'picture') return look(drawing.props.blipFill?.rasterImageId)
  if (kind === 'shape') return look(drawing.getGeometry()?.preset, placeholderOf(drawing)?.type)
  return kind === 'connector' ? look() : undefined
}

function plotsOf(drawing: GraphicObjectBase): readonly unknown[] {
  // Type cast without a check, because the code of charts is only loaded with the first chart.
  const { plotArea } = drawing as CChartDrawing
  return (plotArea?.plots ?? []).map(({ classNumber }) => classNumber)
}
