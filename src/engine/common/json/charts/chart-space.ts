/*
 * Converts a whole chart drawing to JSON and back, from the plot and its styles to the linked
 * workbook, print settings and shapes drawn on top. The table `space` covers what can be converted
 * on its own, while the theme and the shapes pass through functions that take the reader or
 * writer. Writing merges the common drawing properties, the result of `space` and these extras
 * into one object. Reading builds the properties in the same parts and puts them into a new
 * drawing as its last step. Loading the module registers both directions, so that general drawing
 * code can handle charts.
 */
import { ChartExternalDataLink, ReferenceData } from '../../base/external-data-link'
import { enumeration, list, type Kind, type PlainObject } from '../../base/records/records'
import { DisplayBlanksAs, PageOrientation } from '../../charts/model/chart-codes'
import { CChartDrawing } from '../../charts/model/chart-drawing'
import { CChartSpaceProps, CRelativePoint, CUserShape } from '../../charts/model/chart-space'
import { CChartModel, CChartModelProps, CPivotFormat } from '../../charts/model/parts/chart-model'
import {
  CChartExternalData,
  CChartHeaderFooter,
  CChartPageMargins,
  CChartPageSetup,
  CChartPrintSettings,
  CChartProtection,
  CChartWall,
  CPivotSource,
  CView3D,
} from '../../charts/model/parts/records'
import { deepestNesting } from '../../drawing/objects/drawing-props'
import { readDrawing, registerDrawingForm, writeDrawing } from '../drawing-forms'
import { readCommon, writeCommon } from '../drawings'
import { isObject, jsonObject, asList } from '../json-forms'
import { operations } from '../operations'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { spPr } from '../shape-properties'
import { clrMap, readTheme, writeTheme } from '../theme'
import { partOf, txPr } from './chart-forms'
import { chartColors, chartStyle } from './chart-style'
import { chartData } from './extended'
import { dLbl, marker } from './labels'
import { plotArea } from './plot-area'
import { pictureOptions } from './series'
import { legend, title } from './titles'

/**
 * One format serves the back wall, the side wall and the floor.
 */
const wall = jsonObject(CChartWall, { spPr, pictureOptions })
const view = jsonObject(CView3D, {})

/**
 * `view3D` and `flatView` are separate properties with the same format, so each is written under
 * its own name.
 */
export const chart: Kind<CChartModel> = partOf(
  props => new CChartModel(props),
  jsonObject(CChartModelProps, {
    autoTitleDeleted: 'autoTitleDeleted',
    backWall: wall,
    floor: wall,
    sideWall: wall,
    dispBlanksAs: enumeration(DisplayBlanksAs),
    legend,
    pivotFmts: list(jsonObject(CPivotFormat, { spPr, txPr, marker, dLbl })),
    plotArea,
    plotVisOnly: 'plotVisOnly',
    showDLblsOverMax: 'showDLblsOverMax',
    title,
    view3D: view,
    flatView: view,
  }),
)

export const pageSetup = jsonObject(CChartPageSetup, { orientation: enumeration(PageOrientation) })

/**
 * A text names the place of a property in the JSON, and a dot leads into a nested object. The
 * workbook bytes 1, 2, 3 are therefore written as 'AQID' in `data` inside `externalData`, next to
 * the link. A pair gives the place first and then the format.
 */
const space = jsonObject(CChartSpaceProps, {
  chart,
  chartColors,
  chartStyle,
  clrMapOvr: clrMap,
  date1904: 'date1904',
  externalData: jsonObject(CChartExternalData, {}),
  // The workbook with the data, or a link to it.
  workbookData: 'externalData.data',
  externalReference: [
    'externalData.link',
    jsonObject(ChartExternalDataLink, { referenceData: jsonObject(ReferenceData, {}) }),
  ],
  lang: 'lang',
  pivotSource: jsonObject(CPivotSource, {}),
  printSettings: jsonObject(CChartPrintSettings, {
    headerFooter: jsonObject(CChartHeaderFooter, {}),
    pageMargins: jsonObject(CChartPageMargins, {}),
    pageSetup,
  }),
  protection: jsonObject(CChartProtection, {}),
  roundedCorners: 'roundedCorners',
  style: 'style',
  txPr,
  chartData,
  // Written separately, because they need the reader or the writer.
  userShapes: false,
  themeOverride: false,
})

// Drawings over the chart

const point = jsonObject(CRelativePoint, {})
/**
 * `object` is left out because a drawing can't be converted without the writer or reader. The two
 * functions below add it.
 */
const userShapePosition = jsonObject(CUserShape, { from: point, to: point, ext: point, object: false })

/**
 * Returns an empty list for a shape whose drawing can't be written. The caller uses flatMap, so
 * such a shape disappears instead of leaving a gap in the list.
 */
function writeUserShape(writer: CJsonWriter, shape: Readonly<CUserShape>): PlainObject | readonly [] {
  const object = writeDrawing(writer, shape.object)
  return object ? { ...userShapePosition.toPlain(shape), object } : []
}

function readUserShape(reader: CJsonReader, plain: unknown): CUserShape | readonly [] {
  const shape = userShapePosition.fromPlain(plain)
  const object = isObject(plain) ? readDrawing(reader, plain.object) : undefined
  // A shape needs both its position and its drawing. If either can't be read, only this shape is
  // dropped and the others are kept.
  if (!shape || !object) return []
  shape.object = object
  return shape
}

// The chart

export function writeChartSpace(writer: CJsonWriter, drawing: CChartDrawing): PlainObject {
  const { chartSpace } = drawing
  // With this default, a chart without shapes is written with an empty list. The reader turns that
  // list back into a missing property.
  const { userShapes = [], themeOverride } = chartSpace
  return {
    ...writeCommon(drawing),
    ...space.toPlain(chartSpace),
    themeOverride: themeOverride && writeTheme(writer, themeOverride),
    userShapes: userShapes.flatMap(shape => writeUserShape(writer, shape)),
    type: 'chartSpace',
  }
}

export function readChartSpace(reader: CJsonReader, plain: Readonly<PlainObject>): CChartDrawing {
  const drawing = new CChartDrawing()
  // The common properties are read from the same plain object as the chart space, since both were
  // merged into it on writing.
  drawing.props = readCommon(reader, plain, drawing).share()
  // If nothing can be read, the chart gets default properties, so the steps below can rely on an
  // object.
  const props = space.fromPlain(plain) ?? new CChartSpaceProps()
  // The external data can be empty, because the workbook is read into `workbookData`.
  if (!props.externalData?.hasAny()) props.externalData = undefined
  if (isObject(plain.themeOverride)) props.themeOverride = readTheme(reader, plain.themeOverride)
  reader.fillGroup(deepestNesting, () => {
    // Entries that can't be read come back as empty lists, which flatMap removes.
    const userShapes = asList(plain.userShapes).flatMap(shape => readUserShape(reader, shape))
    if (userShapes.length > 0) props.userShapes = userShapes
  })
  // Comes last, because the theme and the shapes are still being set on `props` above.
  drawing.putSpace(props.share())
  return drawing
}

registerDrawingForm('chart', {
  type: 'chartSpace',
  // Returns undefined for a drawing of another class, so nothing is written for it.
  write: (writer, drawing) => (drawing instanceof CChartDrawing ? writeChartSpace(writer, drawing) : undefined),
  read: readChartSpace,
})

export const [writeChart, readChart] = operations(chart)
export const [writePageSetup, readPageSetup] = operations(pageSetup)
