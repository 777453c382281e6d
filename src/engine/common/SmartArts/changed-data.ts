import {
  CSmartArtDataModel,
  type CSmartArtConnection,
  type CSmartArtData,
  type CSmartArtPoint,
} from './model/data-model'
import { CSmartArtPresProps } from './model/presentation-properties'
import { getRelationMaps, type RelationMaps } from './relation-maps'
import type { CSmartArtDrawing } from './smartart-drawing'
import { smartArtFields } from './smartart-props'

const noData = new CSmartArtDataModel().share()

/** Collects what a command changes in the data of a diagram, and writes it as a single change. */
export class ChangedData {
  private readonly drawing: CSmartArtDrawing
  private readonly before: Readonly<CSmartArtDataModel>
  private readonly changed = new Map<string, CSmartArtPoint>()
  private readonly removed = new Set<string>()
  private cxnLst: readonly Readonly<CSmartArtConnection>[] | undefined = undefined

  constructor(drawing: CSmartArtDrawing) {
    this.drawing = drawing
    this.before = drawing.art.dataPart?.dataModel ?? noData
  }

  /** Relations between the points before the first change. */
  get relations(): RelationMaps {
    return getRelationMaps(this.before)
  }

  /** Returns a copy of a point that may be changed. Undefined if there is no point with that id. */
  point(modelId: string | undefined): CSmartArtPoint | undefined {
    if (modelId === undefined) return undefined
    const copy = this.changed.get(modelId) ?? this.relations.points.get(modelId)?.copy()
    if (copy) this.changed.set(modelId, copy)
    return copy
  }

  /** Changes the properties of a point. They are created if the point has none. */
  changeProps(modelId: string | undefined, change: (props: CSmartArtPresProps) => void): void {
    const point = this.point(modelId)
    if (!point) return
    const props = point.prSet?.copy() ?? new CSmartArtPresProps()
    change(props)
    point.prSet = props
  }

  /** Removes points with all connections to them. `cxnLst` replaces the connections between the remaining points. */
  remove(modelIds: ReadonlySet<string>, cxnLst: readonly Readonly<CSmartArtConnection>[]): void {
    for (const id of modelIds) this.removed.add(id)
    this.cxnLst = cxnLst.filter(({ srcId = '', destId = '' }) => !modelIds.has(srcId) && !modelIds.has(destId))
  }

  /** The data with the collected changes. Undefined if the diagram has no data. */
  get dataPart(): CSmartArtData | undefined {
    const { drawing, before, changed, removed, cxnLst } = this
    const model = before.copy()
    model.ptLst = (before.ptLst ?? []).flatMap(point => {
      const { modelId = '' } = point
      return removed.has(modelId) ? [] : [changed.get(modelId) ?? point]
    })
    if (cxnLst) model.cxnLst = cxnLst
    const { dataPart } = drawing.art
    return dataPart && Object.assign(dataPart.copy(), { dataModel: model })
  }

  /** Writes the collected changes. Does nothing if there are none. */
  write(): void {
    const { drawing, changed, removed, dataPart } = this
    if (dataPart && (changed.size > 0 || removed.size > 0)) smartArtFields.dataPart.set(drawing, dataPart)
  }
}
