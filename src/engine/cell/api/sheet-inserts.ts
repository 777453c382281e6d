/**
 * Adds charts and shapes to sheets for scripts. Their positions are given by cells, because a sheet that was never
 * shown has no positions in mm.
 */
import { c_oZylError } from '../../common/base/constants/error-ids'
import { emuPerMillimetre } from '../../common/base/constants/units'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { readSeries } from '../../common/charts/data/change-range'
import { validateForChartType } from '../../common/charts/data/check-data-range'
import { buildChartFromSeries, newChartSize } from '../../common/charts/model/build-chart'
import { ChartType } from '../../common/charts/model/types/chart-type'
import { TitleChoice } from '../../common/charts/model/chart-codes'
import { CTransform2D } from '../../common/drawing/format/transform'
import { shapeFields } from '../../common/drawing/objects/drawing-props'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { AnchorKind, CAnchorCoords } from '../../common/drawing/objects/sheet-anchor'
import { ApiObject, choiceOf, asNumber, positiveOr, textOr } from '../../word/api/api-object'
import { ApiChart } from '../../word/api/chart'
import { type ApiShape, createShape } from '../../word/api/drawing'
import { createTextArt, writeInShape } from '../../word/api/text-art'
import { DrawingAnchor } from '../model/drawings/drawing-anchor'
import { giveDrawingName, giveTextSize } from '../model/drawings/new-drawings'
import { insertDrawingIntoSheet } from '../model/drawings/sheet-drawings'
import { withDataWorkbook } from '../model/external/current-data-workbook'
import type { Worksheet } from '../model/worksheet'
import { change, readSheet, reportModelError } from './script-change'
import { sizeOnSheet, startCoords } from './sheet-drawing'

/** Default width and height of shapes, in EMU. */
const usualSizeEmu = 1_828_800

/**
 * Adds a chart. `args` contains the cells with the data, whether the series are rows, the type and the style. Then
 * follow either the columns and rows of both corners, or the size and the position. Lengths are in EMU.
 */
export function addChart(sheet: Worksheet, args: readonly unknown[]): ApiChart | null {
  const [dataRef, inRows, typeName, styleGiven, ...placement] = args
  const type = choiceOf(ChartType, typeName) || ChartType.columnClustered
  const style = asNumber(styleGiven)
  return change(sheet, [], ['objects'], null, () => {
    const series = readSheet(sheet, () => readSeries(sheet, textOr(dataRef, ''), !inRows, type)) ?? []
    const error = validateForChartType(series, type)
    if (error !== c_oZylError.ID.No) {
      reportModelError(error)
      return null
    }
    const { workbook } = sheet
    const chart = withDataWorkbook(workbook, () =>
      buildChartFromSeries(series, { type, style: style ?? 2, title: TitleChoice.none }),
    )
    if (!chart) return null
    if (args.length === 8) {
      const [column = 0, row = 0, otherColumn = 0, otherRow = 0] = placement.map(each =>
        Math.trunc(positiveOr(each, 0)),
      )
      const [fromCol, toCol] = inOrder(column, otherColumn)
      const [fromRow, toRow] = inOrder(row, otherRow)
      insert(sheet, chart, AnchorKind.TwoCell, new CAnchorCoords({ fromCol, fromRow, toCol, toRow }))
    } else {
      placeAtCell(sheet, chart, placement, {
        width: newChartSize.width * emuPerMillimetre,
        height: newChartSize.height * emuPerMillimetre,
      })
    }
    return new ApiChart(chart)
  })
}

/** Returns the smaller of two indexes first. They differ by at least 1, so that there is room between them. */
function inOrder(one: number, other: number): readonly [from: number, to: number] {
  const from = Math.min(one, other)
  return [from, Math.max(one, other, from + 1)]
}

/**
 * Adds a preset shape with a text, or text art. `args` contains the formatting of the text, the text, the form, fill,
 * line, rotation, width and height. Then follows the position as column, row and the offsets from both. Lengths are in
 * EMU.
 */
export function addShape(sheet: Worksheet, args: readonly unknown[]): ApiShape | null {
  const [looks, text, form, fill, stroke, rotation, width, height, column, row, columnOffset, rowOffset] = args
  const [across, down] = [positiveOr(width, usualSizeEmu), positiveOr(height, usualSizeEmu)]
  return change(sheet, [], ['objects'], null, () => {
    const isPreset = typeof form === 'string' && form !== '' && !form.startsWith('text')
    const shape = isPreset
      ? createShape(form, across, down, fill, stroke)
      : createTextArt([looks, text, form, fill, stroke, rotation, across, down])
    const { element } = shape
    if (element instanceof Shape) {
      runWithoutHistory(() => giveTextSize(element))
      if (isPreset) writeInShape(element, looks, text, rotation)
    }
    const placement = [across, down, column, columnOffset, row, rowOffset]
    placeAtCell(sheet, element, placement, { width: usualSizeEmu, height: usualSizeEmu })
    return shape
  })
}

/** Adds a new drawing at a cell. Slicers are refused, because their panels can't exist twice. */
export function addDrawing(sheet: Worksheet, item: unknown, position: readonly unknown[]): boolean {
  const drawing = item instanceof ApiObject ? item.element : undefined
  if (!(drawing instanceof GraphicObjectBase) || drawing.kind === 'slicer') return false
  if (drawing.parent || drawing.group || drawing.deleted) return false
  return change(sheet, [], ['objects'], false, () => {
    const { extX, extY } = drawing.props.spPr.xfrm
    if (extX && extY) insertAtCell(sheet, drawing, position)
    else placeAtCell(sheet, drawing, [0, 0, ...position], { width: usualSizeEmu, height: usualSizeEmu })
    return true
  })
}

/**
 * Adds a drawing at a cell. The list contains its width and height, the column, the offset from it, the row and the
 * offset from that. Lengths are in EMU.
 */
function placeAtCell(
  sheet: Worksheet,
  drawing: GraphicObjectBase,
  [width, height, ...start]: readonly unknown[],
  usual: { readonly width: number; readonly height: number },
): void {
  const extX = positiveOr(width, usual.width) / emuPerMillimetre
  const extY = positiveOr(height, usual.height) / emuPerMillimetre
  runWithoutHistory(() => {
    const { rot } = drawing.props.spPr.xfrm ?? {}
    shapeFields.xfrm.set(drawing, new CTransform2D({ offX: 0, offY: 0, extX, extY, rot }))
  })
  insertAtCell(sheet, drawing, start)
}

function insertAtCell(sheet: Worksheet, drawing: GraphicObjectBase, position: readonly unknown[]): void {
  insert(sheet, drawing, AnchorKind.OneCell, new CAnchorCoords({ ...startCoords(position), ...sizeOnSheet(drawing) }))
}

function insert(sheet: Worksheet, drawing: GraphicObjectBase, kind: AnchorKind, coords: CAnchorCoords): void {
  runWithoutHistory(() => giveDrawingName(drawing, sheet.drawings.list))
  drawing.drawingBase = new DrawingAnchor(drawing, { kind, coords: coords.share() })
  insertDrawingIntoSheet(sheet, drawing)
}
