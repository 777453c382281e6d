/*
 * Saves the merged areas of a sheet as range texts and reads them back without overlaps. Writing
 * keeps the part of each area that lies in the payload, and reading passes the stored areas
 * through `filterMergedAreas` before they are added to the sheet.
 */
import type { CellRectangle } from '../../../cell/model/cell-rectangle'
import { rectangleText } from '../../../cell/model/rectangle-kinds'
import { SheetRangeSet } from '../../../cell/model/sheet-range-set'
import { recordsOf } from '../../base/records/forms'
import { sheetRecords } from './record-kinds'
import { listEntry, SheetRecord } from './record-numbers'

const ranges = recordsOf(listEntry, rectangleText)

/**
 * Returns the areas without overlaps, which are not allowed. If two areas overlap, the one that begins further up is
 * kept.
 */
function filterMergedAreas(areas: readonly CellRectangle[]): CellRectangle[] {
  const keptAreas = new SheetRangeSet()
  return areas
    .toSorted((one, other) => one.r1 - other.r1)
    .filter(area => {
      // Of A1:B3 and B2:C4 the first is kept, as it starts in row 1. A dropped area is not added,
      // so it can't displace later ones.
      if (keptAreas.meeting(area).length > 0) return false
      keptAreas.add(area, undefined)
      return true
    })
}

sheetRecords.register(SheetRecord.MergeCells, {
  isCopied: true,
  write({ merges }, context) {
    const all = merges.all().flatMap(({ range }) => context.rangeInPayload(range) ?? [])
    // An area that has shrunk to one cell in the payload is no longer a merge.
    ranges.write(
      context.stream,
      all.filter(range => !range.isOneCell()),
    )
  },
  read({ merges }, { stream }) {
    for (const range of filterMergedAreas(ranges.read(stream) ?? [])) merges.add(range, undefined)
  },
})
