/** Outline groups of rows and columns: the nesting level of each row or column, and which groups are collapsed. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { ZylCH } from '../history/change-kinds'
import { fromTo } from '../history/undo-data'
import type { LineSpan } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import { changeColumns, changeRows } from './line-changes'

export const deepestOutlineLevel = 7

/**
 * Changes the outline level of each row or column. `change` returns the new level, which is limited to the range from 0
 * to `deepestOutlineLevel`.
 */
export function changeOutlineLevels(sheet: Worksheet, span: LineSpan, change: (level: number) => number): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeOutlineLines(sheet, span, line => {
      line.outlineLevel = Math.max(0, Math.min(change(line.outlineLevel), deepestOutlineLevel))
    })
  })
}

/** Marks the outline group that has its button at a row or column as collapsed, or removes the mark. */
export function setCollapsed(sheet: Worksheet, areRows: boolean, index: number, isCollapsed: boolean): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeOutlineLines(sheet, { areRows, first: index, last: index }, line => {
      line.collapsed = isCollapsed
    })
  })
}

/**
 * Whether the button of a group is at the row below it, or at the column after it. Otherwise it is at the row or column
 * before the group.
 */
export function isSummaryBehind({ properties }: Worksheet, areRows: boolean): boolean {
  const { summaryBelow = true, summaryRight = true } = properties.outlinePr
  return areRows ? summaryBelow : summaryRight
}

/** Changes the side on which groups have their buttons. The marks of collapsed groups don't move. */
export function setSummaryBehind(sheet: Worksheet, areRows: boolean, isBehind: boolean): void {
  if (isSummaryBehind(sheet, areRows) === isBehind) return
  const { history } = sheet.workbook
  const { summaryBelow, summaryRight } = sheet.properties.outlinePr
  history.runAction(ActionDescription.Unnamed, () => {
    const data = fromTo(areRows ? summaryBelow : summaryRight, isBehind, areRows ? 'rows' : 'columns')
    history.addChange(ZylCH.Sheet.OutlineSettingChanged, sheet.id, undefined, data)
    applySummaryBehind(sheet, areRows, isBehind)
  })
}

export function applySummaryBehind(sheet: Worksheet, areRows: boolean, isBehind: boolean | undefined): void {
  const properties = sheet.properties.copy()
  const outline = properties.outlinePr.copy()
  if (areRows) outline.summaryBelow = isBehind
  else outline.summaryRight = isBehind
  properties.outlinePr = outline
  sheet.properties = properties
}

/**
 * Removes the marks of collapsed groups next to rows or columns that were resized or shown. Has to be called in an
 * action.
 */
export function clearCollapsedMarks(sheet: Worksheet, { areRows, first, last }: LineSpan): void {
  if (sheet.keepsCollapsedMarks) return
  const marks = isSummaryBehind(sheet, areRows)
    ? { areRows, first, last: last + 1 }
    : { areRows, first: Math.max(0, first - 1), last: last - 1 }
  changeOutlineLines(sheet, marks, line => void (line.collapsed = false), { onlyExisting: true })
}

/** Properties of a row or column that outline groups change. */
export interface OutlineLine {
  /** Index of the row or column, or -1 for the defaults of all. */
  readonly index: number
  outlineLevel: number
  collapsed: boolean
  hidden: boolean
}

/** Changes the outline properties of rows or columns. Has to be called in an action. */
export function changeOutlineLines(
  sheet: Worksheet,
  { areRows, first, last }: LineSpan,
  change: (line: OutlineLine) => void,
  options?: { readonly onlyExisting: boolean },
): void {
  if (areRows) changeRows(sheet, first, last, change, options)
  else changeColumns(sheet, first, last, change, options)
}
