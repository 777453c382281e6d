/** Values in chart parts that can't be selected separately. They are immutable and only replaced as a whole. */
import { CParagraphProps } from '../../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../../word/text/props/run-props'
import { CTextListStyle } from '../../../../word/text/styles/text-list-style'
import { bool, double, enumeration, int32, nested, part, record, string } from '../../../base/records/records'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { CTextBodyProps } from '../../../drawing/format/text-body-properties'
import { AxisOrientation, LayoutMode, LayoutTarget, MarkerSymbol, PageOrientation, PictureFormat } from '../chart-codes'
import { categoryCache, NumberCache, TextCache } from '../data/value-cache'

// Data

/**
 * Source of a name, categories or numbers. `f` refers to cells, and `cache` has the values that were last read there.
 * Without `f`, there are only the values in `cache`. It is a `NumberCache` for numbers, a `TextCache` for names, and
 * for categories either of them or several levels of texts.
 */
export class CDataSource extends record({ f: string, cache: categoryCache }) {
  /** The cached numbers. Undefined if the source contains something else. */
  get numbers(): NumberCache | undefined {
    return this.cache instanceof NumberCache ? this.cache : undefined
  }

  /**
   * First text of the source, such as the name of a series. Undefined if the source contains no single level of texts.
   */
  get text(): string | undefined {
    return this.cache instanceof TextCache ? this.cache.at(0) : undefined
  }
}

/** Creates the source of a name that the user has typed. */
export function textSource(text: string): CDataSource {
  return new CDataSource({ cache: TextCache.of(text) })
}

// Styles

/** Default formatting for the text of a part. Thousands of labels can share one record. */
export class CChartTextProps extends record({
  bodyPr: part(CTextBodyProps),
  lstStyle: nested(CTextListStyle),
  /** Paragraph formatting. Its `DefaultRunPr` contains the font, size and colour. */
  ParaPr: nested(CParagraphProps),
  /** Formatting of the end of the text, as given in files. It has no effect, but is saved again. */
  endRunPr: nested(CRunProps),
}) {}

export class CChartNumberFormat extends record({
  formatCode: string,
  /** Whether the numbers have the format of the cells they come from. */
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
  /** Size of the marker, in points. */
  size: int32,
  spPr: nested(CShapeProps),
}) {}

/** Properties of a point that differ from those of its series. */
export class CDataPoint extends record({
  idx: int32,
  invertIfNegative: bool,
  marker: nested(CChartMarker),
  bubble3D: bool,
  /** Distance by which a slice is moved outwards, in per cent of the radius. */
  explosion: int32,
  spPr: nested(CShapeProps),
  pictureOptions: nested(CPictureOptions),
}) {}

/** Floor or wall of a 3-D chart. */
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

/** Style of one band of heights in a surface chart. */
export class CBandFormat extends record({ idx: int32, spPr: nested(CShapeProps) }) {}

export class CDataTable extends record({
  showHorzBorder: bool,
  showVertBorder: bool,
  showOutline: bool,
  showKeys: bool,
  spPr: nested(CShapeProps),
  txPr: nested(CChartTextProps),
}) {}

// Positions

/**
 * Position and size that the user has chosen for a part, as shares of the chart's width and height. `x` and `y` are
 * distances from the automatic position, unless their mode is `edge`.
 */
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

/** View of a 3-D chart. Angles are in degrees. */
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
  /** Whether the series or point is missing from the legend. */
  delete: bool,
  txPr: nested(CChartTextProps),
}) {}

// Records that only matter for printing and for other programs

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

/** Margins of the printed page, in inches. */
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
  /** Height of the paper, in mm. */
  paperHeight: double,
  paperSize: int32,
  /** Width of the paper, in mm. */
  paperWidth: double,
  useFirstPageNumb: bool,
  verticalDpi: int32,
}) {}

export class CChartPrintSettings extends record({
  headerFooter: nested(CChartHeaderFooter),
  pageMargins: nested(CChartPageMargins),
  pageSetup: nested(CChartPageSetup),
}) {}

/** Parts of a chart that are protected against changes. */
export class CChartProtection extends record({
  chartObject: bool,
  data: bool,
  formatting: bool,
  selection: bool,
  userInterface: bool,
}) {}

export class CPivotSource extends record({ name: string, fmtId: int32 }) {}

/** Link from a chart to the workbook that contains its data. */
export class CChartExternalData extends record({ autoUpdate: bool, id: string }) {}
