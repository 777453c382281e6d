/** Adds and removes merged areas and hyperlinks. Areas that only move with their cells aren't recorded. */
import { bool, nested, record } from '../../../common/base/records/records'
import type { CellRectangle } from '../cell-rectangle'
import type { PlaceMap } from '../co-editing/co-edit-offsets'
import { ZylCH } from '../history/change-kinds'
import { registerDataRecords } from '../history/data-classes'
import { moveRange } from '../history/data-transforms'
import { rectangle } from '../rectangle-kinds'
import { SheetHyperlink } from '../sheet-hyperlink'
import type { Worksheet } from '../worksheet'

/** Change that adds or removes one merged area or hyperlink. */
export class AreaChangeData extends record({
  range: rectangle,
  isAdded: bool.default(false),
  /** The hyperlink. Undefined for merged areas. */
  link: nested(SheetHyperlink),
}) {
  transform(sheetId: string, places: PlaceMap): AreaChangeData {
    const { range, isAdded, link } = this
    const moved = range && moveRange(range, sheetId, places)
    return moved === range ? this : new AreaChangeData({ range: moved, isAdded, link })
  }
}

registerDataRecords(70, AreaChangeData, SheetHyperlink)

/**
 * Recalculates the formulas in the range. Results don't spill into merged areas, but can do so again after these were
 * split.
 */
function mergesChanged({ id, workbook }: Worksheet, range: CellRectangle): void {
  workbook.dependencyGraph.markRangeDirty(id, range)
}

/** Merges the cells of a range. Does nothing for a single cell, or if the range overlaps another merged area. */
export function addMerge(sheet: Worksheet, range: CellRectangle): void {
  if (range.isOneCell() || sheet.merges.meeting(range).length > 0) return
  sheet.merges.add(range, undefined)
  mergesChanged(sheet, range)
  sheet.workbook.history.addChange(
    ZylCH.Sheet.MergesChanged,
    sheet.id,
    range,
    new AreaChangeData({ range, isAdded: true }),
  )
}

export function removeMerge(sheet: Worksheet, range: CellRectangle): void {
  const area = sheet.merges.at(range.r1, range.c1)
  if (!area?.range.isEqual(range)) return
  sheet.merges.remove(area)
  mergesChanged(sheet, range)
  sheet.workbook.history.addChange(ZylCH.Sheet.MergesChanged, sheet.id, range, new AreaChangeData({ range }))
}

export function addLink(sheet: Worksheet, range: CellRectangle, link: Readonly<SheetHyperlink>): void {
  sheet.hyperlinks.add(range, link)
  const data = new AreaChangeData({ range, link, isAdded: true })
  sheet.workbook.history.addChange(ZylCH.Sheet.HyperlinksChanged, sheet.id, range, data)
}

export function removeLink(sheet: Worksheet, range: CellRectangle, link: Readonly<SheetHyperlink>): void {
  const area = sheet.hyperlinks.meeting(range).find(other => other.range.isEqual(range) && other.data.isEqual(link))
  if (!area) return
  sheet.hyperlinks.remove(area)
  sheet.workbook.history.addChange(ZylCH.Sheet.HyperlinksChanged, sheet.id, range, new AreaChangeData({ range, link }))
}
