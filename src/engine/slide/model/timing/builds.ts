import { OneOf, variant, type Variant } from '../../../common/drawing/format/field-kinds'
import { bool, enumeration, int32, list, nested, record, string } from '../../../common/base/records/records'
import { timeNode } from './time-node-props'
import { ChartBuildType, DiagramBuildType, DrawingBuildType, ParagraphBuildType } from './timing-codes'

/** How the parts of a drawing appear one after the other. */
export interface Build extends Variant {
  spid?: string | undefined
  grpId?: number | undefined
}

export const BuildKind = { bldP: 1, bldDgm: 2, bldOleChart: 3, bldGraphic: 4 } as const

/** Effects for the paragraphs of one outline level. */
export class CBuildTemplate extends record({ lvl: int32, tnLst: list(timeNode) }) {}

export class CParagraphBuild extends variant(BuildKind.bldP, {
  /** Time after which the next part appears without a click, in ms, or "indefinite". */
  advAuto: string,
  animBg: bool,
  autoUpdateAnimB: bool,
  bldLvl: int32,
  grpId: int32,
  rev: bool,
  uiExpand: bool,
  build: enumeration(ParagraphBuildType),
  /** Id of the drawing. */
  spid: string,
  tmplLst: list(nested(CBuildTemplate)),
}) {}

const drawingFields = { spid: string, grpId: int32, uiExpand: bool }

export class CDiagramBuild extends variant(BuildKind.bldDgm, {
  ...drawingFields,
  bld: enumeration(DiagramBuildType),
  animBg: bool,
}) {}

export class CChartBuild extends variant(BuildKind.bldOleChart, {
  ...drawingFields,
  bld: enumeration(ChartBuildType),
  animBg: bool,
}) {}

export class CDrawingBuild extends variant(BuildKind.bldGraphic, {
  ...drawingFields,
  bld: enumeration(DrawingBuildType),
  animBg: bool,
}) {}

export const build = new OneOf<Build>()
build.register(CParagraphBuild, CDiagramBuild, CChartBuild, CDrawingBuild)
