/** Stores complete charts, for drawings and for the chart editor. */
import { DateSystemSetting, runWithDateSystem } from '../../../cell/format/numbers/serial-date'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { childRecords, repeated, type Form } from '../../base/records/forms'
import { Kind, nested, record, string } from '../../base/records/records'
import type { CChartDrawing } from '../../charts/model/chart-drawing'
import { CChartSpaceProps } from '../../charts/model/chart-space'
import { CChartExternalData, CChartProtection, CPivotSource } from '../../charts/model/parts/records'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CDrawingTheme } from '../../drawing/format/theme'
import type { CDrawingProps } from '../../drawing/objects/drawing-props'
import { storedColorMapping, storedTheme } from '../drawing/theme-records'
import { allIn, numbered, copyFields } from '../stored-fields'
import { boolElement, intElement, textProps } from './chart-kinds'
import { storedChart } from './chart-records'
import { CStoredWorkbook, putWorkbook, workbookKinds } from './external-data'
import { extendedData } from './extended-data'
import { extendedChart } from './extended-records'
import { storedPrintSettings } from './print-settings'
import {
  chartSpaceNumbers,
  extendedSpaceNumbers,
  externalDataNumbers,
  pivotSourceNumbers,
  protectionNumbers,
} from './record-numbers'
import { storedChartColors, storedChartStyle } from './style-records'
import { userShape } from './user-shapes'
import { storedShapeProps } from '../drawing/shape-properties'

/** Whether the chart is of a newer kind, such as a histogram or a waterfall chart, which files store separately. */
export function isExtended({ plotArea }: CChartDrawing): boolean {
  return plotArea?.props.plotAreaRegion !== undefined
}

class ThemeKind extends Kind<CDrawingTheme> {
  write(stream: MemoryStream, theme: CDrawingTheme): void {
    storedTheme.write(stream, theme.props)
  }

  read(stream: BinaryStreamReader): CDrawingTheme | undefined {
    const props = storedTheme.read(stream)
    return props && new CDrawingTheme(props)
  }
}

/** A chart as it is stored. The workbook comes first, for programs that need its numbers. */
class CStoredSpace extends record({
  ...CStoredWorkbook.rows,
  ...CChartSpaceProps.rows,
  spPr: nested(CShapeProps),
}) {}

const common = {
  ...workbookKinds,
  clrMapOvr: storedColorMapping,
  spPr: storedShapeProps,
  txPr: textProps,
  chartStyle: storedChartStyle,
  chartColors: storedChartColors,
} as const

const storedSpace: Form<CStoredSpace> = childRecords(
  CStoredSpace,
  numbered(chartSpaceNumbers, {
    ...common,
    date1904: boolElement,
    lang: string,
    roundedCorners: boolElement,
    style: intElement,
    pivotSource: childRecords(CPivotSource, numbered(pivotSourceNumbers, { name: string, fmtId: intElement })),
    protection: childRecords(CChartProtection, allIn(protectionNumbers, boolElement)),
    chart: storedChart,
    externalData: childRecords(
      CChartExternalData,
      numbered(externalDataNumbers, { autoUpdate: boolElement, id: string }),
    ),
    printSettings: storedPrintSettings,
    userShapes: repeated(userShape),
    themeOverride: new ThemeKind(),
  }),
)

const extendedSpace: Form<CStoredSpace> = childRecords(
  CStoredSpace,
  numbered(extendedSpaceNumbers, { ...common, chart: extendedChart, chartData: extendedData }),
)

/** Writes the records of a chart. */
export function writeSpace(stream: MemoryStream, chart: CChartDrawing, source: CStoredWorkbook): void {
  const { path, workbook, workbookPackage, referenceData } = source
  const stored = copyFields(CStoredSpace, chart.chartSpace)
  Object.assign(stored, { path, workbook, workbookPackage, referenceData, spPr: chart.props.spPr })
  const form = isExtended(chart) ? extendedSpace : storedSpace
  runWithDateSystem(chart.chartSpace.date1904 ?? false, () => form.write(stream, stored))
}

/**
 * Reads a chart up to the end of the stream. If `props` contains a position and size, they replace those in the chart.
 */
export function readSpace(
  stream: BinaryStreamReader,
  chart: CChartDrawing,
  props: CDrawingProps,
  isExtendedChart: boolean,
): void {
  const stored = (isExtendedChart ? extendedSpace : storedSpace).read(stream)
  const space = copyFields(CChartSpaceProps, stored)
  putWorkbook(space, copyFields(CStoredWorkbook, stored))
  // Extended charts don't store their date system, and some programs never do. On sheets, it is that of the workbook.
  if (isExtendedChart || (space.date1904 === undefined && DateSystemSetting.uses1904)) {
    space.date1904 = DateSystemSetting.uses1904
  }
  chart.putSpace(space.share())
  const spPr = stored.spPr?.copy() ?? new CShapeProps()
  if (props.spPr.xfrm.hasAny()) spPr.xfrm = props.spPr.xfrm
  props.spPr = spPr
}
