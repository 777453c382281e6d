/** Changes to the groups of rows and columns in a sheet. Each change is one undo step. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { filterTest } from '../../model/filters/filter-rows'
import {
  changeOutlineLevels,
  changeOutlineLines,
  clearCollapsedMarks,
  isSummaryBehind,
  type OutlineLine,
  setSummaryBehind,
} from '../../model/lines/sheet-outline'
import type { Worksheet } from '../../model/worksheet'
import { leaveHiddenCells } from '../selection/change-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { LineGroup, OutlineLevels } from './outline-structure'

/**
 * Returns the row or column that has the group's button and its "collapsed" mark. Undefined if it would be outside the
 * sheet.
 */
export function summaryLine(sheet: Worksheet, areRows: boolean, { start, end }: LineGroup): number | undefined {
  const line = isSummaryBehind(sheet, areRows) ? end + 1 : start - 1
  return line < 0 || line > (areRows ? lastSheetRow : lastSheetColumn) ? undefined : line
}

/** Whether all rows or columns of a group are hidden. */
export function isGroupClosed(sheet: Worksheet, areRows: boolean, { start, end }: LineGroup): boolean {
  if (areRows) return sheet.rows.countHidden(start, end + 1, sheet.allRows.hidden) === end - start + 1
  for (let column = start; column <= end; column++) if (!sheet.isColumnHidden(column)) return false
  return true
}

// Closing and opening

/** Opens a closed group or closes an open one. Closed groups inside an opened group stay closed. */
export function toggleGroup(view: SheetGridView, areRows: boolean, level: number, group: LineGroup): void {
  const { model, outline } = view
  const levels = outline.levels(areRows)
  changeOutline(view, areRows, () => {
    const isClosing = !isGroupClosed(model, areRows, group)
    const summary = summaryLine(model, areRows, group)
    const closed = isClosing ? [] : closedGroupsInside(model, areRows, levels, level, group)
    const show = showing(model, areRows, group.start, group.end)
    let next = 0
    changeOutlineLines(model, { areRows, first: group.start, last: group.end }, line => {
      while (next < closed.length && closed[next]!.end < line.index) next++
      const staysHidden = next < closed.length && closed[next]!.start <= line.index
      if (isClosing) line.hidden = true
      else if (!staysHidden) show(line)
    })
    leaveHiddenCells(view)
    if (summary === undefined) return
    changeOutlineLines(model, { areRows, first: summary, last: summary }, line => {
      line.collapsed = isClosing
    })
  })
}

/**
 * Returns the groups inside `outer` that have a "collapsed" mark of their own, sorted and without those inside another
 * returned group.
 */
function closedGroupsInside(
  sheet: Worksheet,
  areRows: boolean,
  levels: OutlineLevels,
  level: number,
  outer: LineGroup,
): readonly LineGroup[] {
  const isMarked = (line: number): boolean =>
    (areRows ? sheet.rows.load(line)?.collapsed : sheet.columns[line]?.collapsed) ?? false
  const closed: LineGroup[] = []
  for (const groups of levels.slice(level + 1)) {
    for (const group of groups) {
      if (group.start < outer.start || group.end > outer.end) continue
      const summary = summaryLine(sheet, areRows, group)
      // Two groups that end at the same line share one mark, which belongs to the outer group.
      const hasOwnMark = summary !== undefined && summary >= outer.start && summary <= outer.end
      const isInside = closed.some(other => other.start <= group.start && group.end <= other.end)
      if (hasOwnMark && !isInside && isMarked(summary)) closed.push(group)
    }
  }
  return closed.sort((one, other) => one.start - other.start)
}

/** Returns a function that shows a row or column between `first` and `last`, unless it is a row hidden by a filter. */
function showing(sheet: Worksheet, areRows: boolean, first: number, last: number): (line: OutlineLine) => void {
  const isFiltered = areRows ? filterTest(sheet, first, last) : undefined
  return line => {
    if (line.hidden && !isFiltered?.(line.index)) line.hidden = false
  }
}

/**
 * Shows the grouped rows or columns that are in fewer than `level` groups and hides the others. Level 1 closes all
 * groups.
 */
export function showOutlineLevel(view: SheetGridView, areRows: boolean, level: number): void {
  const { model, outline } = view
  const levels = outline.levels(areRows)
  const outermost = levels[1] ?? []
  if (outermost.length === 0 || level < 1) return
  changeOutline(view, areRows, () => {
    const marks = new Map<number, boolean>()
    levels.slice(1, level + 1).forEach((groups, index) => {
      for (const group of groups) {
        const summary = summaryLine(model, areRows, group)
        if (summary !== undefined) marks.set(summary, index + 1 === level)
      }
    })
    const [first, last] = [Math.max(0, outermost[0]!.start - 1), outermost.at(-1)!.end + 1]
    const show = showing(model, areRows, first, last)
    changeOutlineLines(model, { areRows, first, last }, line => {
      line.collapsed = marks.get(line.index) ?? line.collapsed
      if (line.outlineLevel >= level) line.hidden = true
      else if (line.outlineLevel > 0) show(line)
    })
    leaveHiddenCells(view)
  })
}

// Groups

/**
 * Puts the selected columns or rows into one more group, or takes them out of one. If cells are selected, their rows
 * count.
 */
export function changeGrouping(view: SheetGridView, isGrouping: boolean): void {
  const { model } = view
  const { RangeCol } = c_oZylSelectionType
  const { ranges } = model.selection
  const areRows = !ranges.every(range => range.getType() === RangeCol)
  changeOutline(view, areRows, () => {
    for (const { r1, c1, r2, c2 } of ranges) {
      const span = areRows ? { areRows, first: r1, last: r2 } : { areRows, first: c1, last: c2 }
      const { first, last } = span
      if (isGrouping) {
        if (view.outline.canGroupFurther(areRows, { start: first, end: last })) {
          changeOutlineLevels(model, span, level => level + 1)
        }
        continue
      }
      // Rows or columns that leave their last group are shown, because they no longer have a button that could show
      // them.
      for (const { start, end } of overlaps(view.outline.levels(areRows)[1], span)) {
        const show = showing(model, areRows, start, end)
        changeOutlineLines(model, { areRows, first: start, last: end }, line => {
          if (line.outlineLevel === 1) show(line)
          line.outlineLevel = Math.max(0, line.outlineLevel - 1)
        })
        clearCollapsedMarks(model, { areRows, first: start, last: end })
      }
    }
  })
}

function overlaps(
  groups: readonly LineGroup[] = [],
  { first, last }: { readonly first: number; readonly last: number },
): readonly LineGroup[] {
  return groups.flatMap(({ start, end }) => {
    const part = { start: Math.max(start, first), end: Math.min(end, last) }
    return part.start <= part.end ? part : []
  })
}

/**
 * Removes the selected rows and columns from all groups. If a single cell is selected, all groups of the sheet are
 * removed.
 */
export function clearOutline(view: SheetGridView): void {
  const { model, outline } = view
  const { ranges, activeRange } = model.selection
  const isSingle = ranges.length === 1 && activeRange.isOneCell()
  const { RangeCol, RangeRow, RangeMax } = c_oZylSelectionType
  const type = activeRange.getType()
  const found = [true, false].map(areRows => {
    const groups = outline.levels(areRows)[1] ?? []
    const parts = ranges.flatMap(({ r1, c1, r2, c2 }) =>
      overlaps(groups, areRows ? { first: r1, last: r2 } : { first: c1, last: c2 }),
    )
    return { areRows, groups: isSingle ? groups : parts }
  })
  const changed = found.filter(({ groups }) => groups.length > 0)
  if (changed.length === 0) return
  changeOutline(view, changed[0]!.areRows, () => {
    for (const { areRows, groups } of changed) {
      if (type === RangeMax || type === (areRows ? RangeRow : RangeCol)) {
        // This changes the level of rows or columns that have no record of their own.
        const last = areRows ? lastSheetRow : lastSheetColumn
        changeOutlineLines(model, { areRows, first: 0, last }, line => {
          if (line.index < 0) line.outlineLevel = 0
        })
      }
      for (const { start, end } of groups) {
        const span = { areRows, first: start, last: end }
        const show = showing(model, areRows, start, end)
        changeOutlineLines(model, span, line => {
          show(line)
          line.outlineLevel = 0
        })
        clearCollapsedMarks(model, span)
      }
    }
  })
}

/** Places the group buttons after or before their groups, and moves the "collapsed" marks with them. */
export function setSummaryPosition(view: SheetGridView, isBehind: boolean, areRows: boolean): void {
  const { model, outline } = view
  if (isSummaryBehind(model, areRows) === isBehind) return
  const isCollapsed = (line: number): boolean =>
    (areRows ? model.rows.load(line)?.collapsed : model.columns[line]?.collapsed) ?? false
  const marks = new Map<number, boolean>()
  for (const { start, end } of outline.levels(areRows).flat()) {
    const [from, to] = isBehind ? [start - 1, end + 1] : [end + 1, start - 1]
    if (from > 0 && to > 0 && isCollapsed(from) !== isCollapsed(to)) marks.set(to, isCollapsed(from))
  }
  changeOutline(view, areRows, () => {
    setSummaryBehind(model, areRows, isBehind)
    for (const [line, isClosed] of marks) {
      changeOutlineLines(model, { areRows, first: line, last: line }, each => void (each.collapsed = isClosed))
    }
  })
}

/**
 * Runs a change of the outline as one undo step, if it is allowed. In read-only mode it isn't recorded, so it only
 * affects this user.
 */
function changeOutline({ model, bookView }: SheetGridView, areRows: boolean, change: () => void): void {
  const { bus, coEditing } = bookView
  const { history } = model.workbook
  if (coEditing.isGloballyLocked) return
  if (model.isForbidden(areRows ? 'formatRows' : 'formatColumns')) {
    bus.trigger('zyl_onError', c_oZylError.ID.ProtectedSheetCellError, c_oZylError.Level.Ordinary)
    return
  }
  const run = (): void => history.runAction(ActionDescription.Unnamed, change)
  if (bus.trigger('canEdit') === false) {
    history.withoutRecording(run)
    return
  }
  coEditing.lock([{ sheetId: model.id }], isGranted => {
    if (isGranted) run()
  })
}
