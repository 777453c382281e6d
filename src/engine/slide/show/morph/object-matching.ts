/** Which drawings of two slides are the same thing, once before and once after. */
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
const hasWantedName = (drawing: GraphicObjectBase): boolean => nameOf(drawing).startsWith(wantedName)

export function textOfDrawing(drawing: GraphicObjectBase): string {
  return (drawing.getParagraphs?.() ?? []).map(paragraph => getText(paragraph)).join('\n')
}

export function pairDrawings(before: readonly GraphicObjectBase[], after: readonly GraphicObjectBase[]): DrawingPairs {
  const matching = new ObjectMatching()
  for (const from of before) matching.findPartner(from, after)
  return matching.pairs
}

type Couple = readonly [from: GraphicObjectBase, to: GraphicObjectBase]

class ObjectMatching {
  readonly pairs = new Map<GraphicObjectBase, GraphicObjectBase>()
  /** What could have become of each drawing of the old slide. */
  private readonly candidates = new Map<GraphicObjectBase, readonly GraphicObjectBase[]>()
  private readonly texts = new Map<GraphicObjectBase, string>()

  findPartner(from: GraphicObjectBase, after: readonly GraphicObjectBase[]): void {
    const noted: GraphicObjectBase[] = []
    let best: GraphicObjectBase | undefined
    for (const to of after) {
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
    const isMatch = hasWantedName(from)
      ? from.kind === candidate.kind && nameOf(from) === nameOf(candidate)
      : !hasWantedName(candidate) && isAlike(from, candidate)
    if (!isMatch) return best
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

/** Whether one can become the other at all. */
function isAlike(from: GraphicObjectBase, to: GraphicObjectBase): boolean {
  if (from.kind !== to.kind) return false
  if (from instanceof CShapeGroup && to instanceof CShapeGroup) {
    const [members, others] = [from.spTree, to.spTree]
    return members.length === others.length && members.every((member, i) => others[i] && isAlike(member, others[i]))
  }
  if (from instanceof CTableFrame && to instanceof CTableFrame) {
    const sizeOf = ({ table }: CTableFrame) => [table?.rows.length, table?.grid.length].join()
    return sizeOf(from) === sizeOf(to)
  }
  if (from.kind === 'chart') return chartType(from) === chartType(to)
  if (from.kind === 'picture') return from.props.blipFill?.rasterImageId === to.props.blipFill?.rasterImageId
  if (from.kind !== 'shape') return from.kind === 'connector'
  return (
    from.getGeometry()?.preset === to.getGeometry()?.preset && placeholderOf(from)?.type === placeholderOf(to)?.type
  )
}

function chartType(drawing: GraphicObjectBase): string {
  // The code of charts is fetched with the first one, and not for this.
  const { plotArea } = drawing as CChartDrawing
  return (plotArea?.plots ?? []).map(({ classNumber }) => classNumber).join()
}
