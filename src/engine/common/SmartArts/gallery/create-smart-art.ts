import { runWithoutHistory } from '../../base/history/run-without-history'
import type { ColorContext } from '../../drawing/format/colors'
import { CTransform2D } from '../../drawing/format/transform'
import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import { drawingFields } from '../../drawing/objects/drawing-props'
import { setXfrmWithDefaults } from '../../drawing/objects/drawing-size'
import { createShapeText } from '../../drawing/objects/shape/shape-copy'
import { CShapeTextBody, CShapeTextBodyProps } from '../../drawing/shape-text/shape-text-body'
import { arrange } from '../arrange'
import { syncSmartArtFontSizes } from '../font-sizes'
import type { LayoutSize } from '../layout/run'
import { CSmartArtRandom } from '../layout/seeded-random'
import { ConnectionType, PointType } from '../model/codes'
import {
  CSmartArtConnection,
  CSmartArtData,
  CSmartArtDataModel,
  CSmartArtPoint,
  CSmartArtSurface,
} from '../model/data-model'
import { CSmartArtLayoutDef, CSmartArtText } from '../model/layout-definition'
import { CSmartArtPresProps } from '../model/presentation-properties'
import { CSmartArtDrawing } from '../smartart-drawing'
import { CSmartArtProps } from '../smartart-props'
import { galleryLayouts, type SamplePoint } from './definitions'
import { createColors, createStyle } from './labels'

/** A point of a new diagram. Without a text it becomes a placeholder. */
export interface NewPoint extends SamplePoint {
  readonly text?: CShapeTextBody
  readonly children?: readonly NewPoint[]
}

/**
 * Creates the data of a diagram with these points and the transitions between them. The same seed gives the same ids.
 */
function createData(points: readonly NewPoint[], seed: string): CSmartArtData {
  const random = new CSmartArtRandom(seed)
  const ptLst: CSmartArtPoint[] = []
  const cxnLst: CSmartArtConnection[] = []
  const add = (point: CSmartArtPoint): string => {
    const modelId = random.nextId()
    ptLst.push(Object.assign(point, { modelId }))
    return modelId
  }
  const addChildren = (srcId: string, children: readonly NewPoint[]): void => {
    children.forEach(({ text, children: below = [] }, srcOrd) => {
      const prSet = new CSmartArtPresProps(text ? {} : { phldr: true })
      const destId = add(new CSmartArtPoint({ type: PointType.node, prSet, t: text ?? emptyText() }))
      const cxnId = random.nextId()
      const parTransId = add(new CSmartArtPoint({ type: PointType.parTrans, cxnId }))
      const sibTransId = add(new CSmartArtPoint({ type: PointType.sibTrans, cxnId }))
      const ends = { srcId, destId, srcOrd, destOrd: 0, parTransId, sibTransId }
      cxnLst.push(new CSmartArtConnection({ modelId: cxnId, type: ConnectionType.parOf, ...ends }))
      addChildren(destId, below)
    })
  }
  addChildren(add(new CSmartArtPoint({ type: PointType.doc })), points)
  const surfaces = { bg: new CSmartArtSurface(), whole: new CSmartArtSurface() }
  return new CSmartArtData({ dataModel: new CSmartArtDataModel({ ptLst, cxnLst, ...surfaces }) })
}

const emptyText = (): CShapeTextBody => new CShapeTextBody(new CShapeTextBodyProps({ content: createShapeText() }))

/**
 * Creates a diagram in a layout of the gallery, with `points` or else the layout's sample points. It is arranged with
 * the colours and fonts of `colorContext`, but has no parent yet. Returns undefined if no layout has this id.
 */
export function createSmartArt(
  id: number,
  { width, height }: LayoutSize,
  colorContext: ColorContext | undefined,
  points?: readonly NewPoint[],
): CSmartArtDrawing | undefined {
  const layout = galleryLayouts[id]
  if (!layout) return undefined
  const { name, title, layoutNode, sample } = layout
  // The id is our own, so other programs have to read the definition from the file.
  const uniqueId = `urn:diagrams/${name}`
  return runWithoutHistory(() => {
    const diagram = new CSmartArtDrawing()
    diagram.art = new CSmartArtProps({
      artType: id,
      dataPart: createData(points ?? sample, uniqueId),
      layoutDef: new CSmartArtLayoutDef({
        uniqueId,
        title: new CSmartArtText({ val: title }),
        layoutNode: layoutNode(),
      }),
      colorsDef: createColors(),
      styleDef: createStyle(),
    }).share()
    setXfrmWithDefaults(diagram, new CTransform2D({ offX: 0, offY: 0, extX: width, extY: height }))
    const parent: DrawingParent = { id: '', drawingParentKind: 'sheet', colorContext, onDrawingChanged() {} }
    drawingFields.parent.set(diagram, parent)
    drawingFields.deleted.set(diagram, false)
    arrange(diagram)
    syncSmartArtFontSizes(diagram, new Set())
    drawingFields.parent.set(diagram, undefined)
    return diagram
  })
}
