/** Lines are put into groups, and groups are closed and opened. Each of these is one step of undo. */
import { c_oZylError } from '../../../common/base/constants/error-ids'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { rowsHiddenByFilters } from '../../model/filters/filter-apply'
import {
  changeOutlineLevels,
  changeOutlineLines,
  clearCollapsedMarks,
  isSummaryBehind,
  type OutlineLine,
  setSummaryBehind,
} from '../../model/lines/sheet-outline'
import type { Worksheet } from '../../model/worksheet'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { LineGroup, OutlineLevels } from './outline-structure'

/** The line with the group's button and its mark; undefined where the sheet ends. */
export function summaryLine(sheet: Worksheet, areRows: boolean, { start, end }: LineGroup): number | undefined {
  const line = isSummaryBehind(sheet, areRows) ? end + 1 : start - 1
  return line < 0 || line > (areRows ? lastSheetRow : lastSheetColumn) ? undefined : line
}

/** None of its lines is to be seen. */
export function isGroupClosed(sheet: Worksheet, areRows: boolean, { start, end }: LineGroup): boolean {
  if (areRows) return sheet.rows.countHidden(start, end + 1, sheet.allRows.hidden) === end - start + 1
  for (let column = start; column <= end; column++) if (!sheet.isColumnHidden(column)) return false
  return true
}

// Closing and opening

/** Opens a closed group, and closes an open one. Inside of it, groups that were closed stay so. */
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
    if (summary === undefined) return
    changeOutlineLines(model, { areRows, first: summary, last: summary }, line => {
      line.collapsed = isClosing
    })
  })
}

/** Those that a mark of their own says to be closed, in their order, none inside of another. */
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
      // The line behind two groups has only one mark: it is that of the outer one.
      const hasOwnMark = summary !== undefined && summary >= outer.start && summary <= outer.end
      const isInside = closed.some(other => other.start <= group.start && group.end <= other.end)
      if (hasOwnMark && !isInside && isMarked(summary)) closed.push(group)
    }
  }
  return closed.sort((one, other) => one.start - other.start)
}

/** Answers what shows a line between the two, unless it is a row that a filter hides. */
function showing(sheet: Worksheet, areRows: boolean, first: number, last: number): (line: OutlineLine) => void {
  const isFiltered = areRows ? rowsHiddenByFilters(sheet, first, Math.min(last, sheet.rows.lastRow)) : []
  return line => {
    if (line.hidden && !isFiltered[line.index - first]) line.hidden = false
  }
}

/** Of the lines in groups, those show that lie in fewer groups than `level` says; 1 closes all groups. */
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
  })
}

// Groups

/** The selected lines lie in one group more, or in one less. Of selected cells, their rows do. */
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
      // What lies in no group any more has no button that could show it.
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

/** No selected line lies in a group any more; with a single cell selected, no line of the sheet does. */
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
        // What holds for lines without a record of their own.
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

/** The buttons stand behind the groups, or in front of them, and the marks of closed groups go along. */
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

/** Who may only look at the workbook folds it for himself: nothing is recorded. */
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
