/** What parts of charts hold and nobody selects: values that never change, and are replaced whole. */
import { CParagraphProps } from '../../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../../word/text/props/run-props'
import { CTextListStyle } from '../../../../word/text/styles/text-list-style'
import { bool, double, enumeration, int32, list, nested, part, record, string } from '../../../base/records/records'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { CTextBodyProps } from '../../../drawing/format/text-body-properties'
import { AxisOrientation, LayoutMode, LayoutTarget, MarkerSymbol, PageOrientation, PictureFormat } from '../chart-codes'
import { categoryCache, NumberCache, TextCache } from '../value-cache'

// Data

/**
 * Where a name, categories or numbers come from. `f` names cells, and `cache` has what was last read there; without `f` the cache is
 * all that there is. Numbers have a `NumberCache`, names a `TextCache`, categories either or several levels.
 */
export class CDataSource extends record({ f: string, cache: categoryCache }) {
  /** Undefined when the source has no numbers. */
  get numbers(): NumberCache | undefined {
    return this.cache instanceof NumberCache ? this.cache : undefined
  }

  /** Of a name. */
  get text(): string | undefined {
    return this.cache instanceof TextCache ? this.cache.at(0) : undefined
  }
}

/** A name that somebody has typed. */
export function textSource(text: string): CDataSource {
  return new CDataSource({ cache: TextCache.of(text) })
}

// Looks

/** How text of a part looks where it says nothing itself. Thousands of labels may have the same. */
export class CChartTextProps extends record({
  bodyPr: part(CTextBodyProps),
  lstStyle: nested(CTextListStyle),
  /** Its `DefaultRunPr` has the font, size and colour. */
  ParaPr: nested(CParagraphProps),
  /** Only kept: what files say about the end of the text. */
  endRunPr: nested(CRunProps),
}) {}

export class CChartNumberFormat extends record({
  formatCode: string,
  /** The cells that the numbers come from have the format. */
  sourceLinked: bool,
}) {}

export class CPictureOptions extends record({
  applyToFront: bool,
  applyToSides: bool,
  applyToEnd: bool,
  pictureFormat: enumeration(PictureFormat),
  pictureStackUnit: double,
}) {}

export class CChartMarker extends record({
  symbol: enumeration(MarkerSymbol),
  /** In points. */
  size: int32,
  spPr: nested(CShapeProps),
}) {}

/** What a point has in another way than its series. */
export class CDataPoint extends record({
  idx: int32,
  invertIfNegative: bool,
  marker: nested(CChartMarker),
  bubble3D: bool,
  /** By how much a slice has moved out, in per cent of the radius. */
  explosion: int32,
  spPr: nested(CShapeProps),
  pictureOptions: nested(CPictureOptions),
}) {}

/** The floor or a wall of a chart in space. */
export class CChartWall extends record({
  thickness: int32,
  spPr: nested(CShapeProps),
  pictureOptions: nested(CPictureOptions),
}) {}

export class CUpDownBars extends record({
  gapWidth: int32,
  upBars: nested(CShapeProps),
  downBars: nested(CShapeProps),
}) {}

/** The colour of a band of heights of a surface. */
export class CBandFormat extends record({ idx: int32, spPr: nested(CShapeProps) }) {}

export class CDataTable extends record({
  showHorzBorder: bool,
  showVertBorder: bool,
  showOutline: bool,
  showKeys: bool,
  spPr: nested(CShapeProps),
  txPr: nested(CChartTextProps),
}) {}

// Places

/** Where the user has put something, as shares of the chart's width and height. */
export class CManualLayout extends record({
  layoutTarget: enumeration(LayoutTarget),
  xMode: enumeration(LayoutMode),
  yMode: enumeration(LayoutMode),
  wMode: enumeration(LayoutMode),
  hMode: enumeration(LayoutMode),
  x: double,
  y: double,
  w: double,
  h: double,
}) {}

/** From where a chart in space is seen. Angles are in degrees. */
export class CView3D extends record({
  rotX: int32,
  hPercent: int32,
  rotY: int32,
  depthPercent: int32,
  rAngAx: bool,
  perspective: int32,
}) {}

export class CAxisScaling extends record({
  logBase: double,
  orientation: enumeration(AxisOrientation),
  max: double,
  min: double,
}) {}

export class CLegendEntry extends record({
  idx: int32,
  /** The series or point is not named. */
  delete: bool,
  txPr: nested(CChartTextProps),
}) {}

// What only printing and other programs look at

export class CChartHeaderFooter extends record({
  oddHeader: string,
  oddFooter: string,
  evenHeader: string,
  evenFooter: string,
  firstHeader: string,
  firstFooter: string,
  alignWithMargins: bool,
  differentOddEven: bool,
  differentFirst: bool,
}) {}

/** In inches. */
export class CChartPageMargins extends record({
  l: double,
  r: double,
  t: double,
  b: double,
  header: double,
  footer: double,
}) {}

export class CChartPageSetup extends record({
  blackAndWhite: bool,
  copies: int32,
  draft: bool,
  firstPageNumber: int32,
  horizontalDpi: int32,
  orientation: enumeration(PageOrientation),
  /** In mm, as the width. */
  paperHeight: double,
  paperSize: int32,
  paperWidth: double,
  useFirstPageNumb: bool,
  verticalDpi: int32,
}) {}

export class CChartPrintSettings extends record({
  headerFooter: nested(CChartHeaderFooter),
  pageMargins: nested(CChartPageMargins),
  pageSetup: nested(CChartPageSetup),
}) {}

/** What the protection of a chart covers. */
export class CChartProtection extends record({
  chartObject: bool,
  data: bool,
  formatting: bool,
  selection: bool,
  userInterface: bool,
}) {}

export class CPivotSource extends record({ name: string, fmtId: int32 }) {}

/** How the workbook behind a chart is kept. */
export class CChartExternalData extends record({ autoUpdate: bool, id: string }) {}

/** The points that the user has moved to the second plot of a bar of pie. */
export const customSplit = list(int32)
