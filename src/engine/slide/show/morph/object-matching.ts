/** Which drawings of two slides are the same thing, once before and once after. */
import { groupBy } from '../../../common/base/groups'
import type { CChartDrawing } from '../../../common/charts/model/chart-drawing'
import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../../common/drawing/objects/shape-group'
import { CTableFrame } from '../../../common/drawing/objects/table-frame'
import { getText } from '../../../word/text/paragraph/paragraph-text'
import { placeholderOf } from '../../model/placeholders'

/** The drawings of the new slide, with those of the old one that become them. */
export type DrawingPairs = ReadonlyMap<GraphicObjectBase, GraphicObjectBase>

/** Whoever gives a drawing such a name says which one it becomes. */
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
  /** What could have become of each drawing of the old slide. */
  private readonly candidates = new Map<GraphicObjectBase, readonly GraphicObjectBase[]>()
  private readonly texts = new Map<GraphicObjectBase, string>()

  /** Among those of the same form. */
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
    // Who loses his place takes what else he has found.
    const others = (rival && this.candidates.get(rival)) ?? []
    for (const to of others) if (rival && !this.pairs.has(to)) this.pairs.set(to, rival)
    this.pairs.set(best, from)
  }

  /** The better partner for a drawing of the old slide: the candidate, or the best one so far. */
  private matchScore(
    from: GraphicObjectBase,
    candidate: GraphicObjectBase,
    best: GraphicObjectBase | undefined,
  ): GraphicObjectBase | undefined {
    const rival = this.pairs.get(candidate)
    // Charts and tables keep what they have.
    const keepsRival = from.kind === 'chart' || from.kind === 'tableFrame'
    if (rival && (keepsRival || !this.isNearer([from, candidate], [rival, candidate]))) return best
    return !best || this.isNearer([from, candidate], [from, best]) ? candidate : best
  }

  /** By their names, then their texts, their places and their sizes. */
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

/** Only drawings with the same can become each other. Undefined for one that becomes nothing. */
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
  // The code of charts is fetched with the first one, and not for this.
  const { plotArea } = drawing as CChartDrawing
  return (plotArea?.plots ?? []).map(({ classNumber }) => classNumber)
}
