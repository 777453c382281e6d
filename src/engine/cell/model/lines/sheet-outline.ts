/** Groups of rows and columns: how deep each line lies in groups, and which groups are closed. */
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { ZylCH } from '../history/change-kinds'
import { fromTo } from '../history/undo-data'
import type { LineSpan } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import { changeColumns, changeRows } from './line-changes'

export const deepestOutlineLevel = 7

/** `change` gets the level of each line and answers the new one, which is held within 0 and the deepest. */
export function changeOutlineLevels(sheet: Worksheet, span: LineSpan, change: (level: number) => number): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeOutlineLines(sheet, span, line => {
      line.outlineLevel = Math.max(0, Math.min(change(line.outlineLevel), deepestOutlineLevel))
    })
  })
}

/** Marks the line at the end of a group that is closed. */
export function setCollapsed(sheet: Worksheet, areRows: boolean, index: number, isCollapsed: boolean): void {
  sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
    changeOutlineLines(sheet, { areRows, first: index, last: index }, line => {
      line.collapsed = isCollapsed
    })
  })
}

/** Whether the mark of a group stands on the line behind it; otherwise on that in front of it. */
export function isSummaryBehind({ properties }: Worksheet, areRows: boolean): boolean {
  const { summaryBelow = true, summaryRight = true } = properties.outlinePr
  return areRows ? summaryBelow : summaryRight
}

/** The marks themselves stay where they are. */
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

/** Lines that got a size or are shown belong to no closed group any more. To be called in an action. */
export function clearCollapsedMarks(sheet: Worksheet, { areRows, first, last }: LineSpan): void {
  if (sheet.keepsCollapsedMarks) return
  const marks = isSummaryBehind(sheet, areRows)
    ? { areRows, first, last: last + 1 }
    : { areRows, first: Math.max(0, first - 1), last: last - 1 }
  changeOutlineLines(sheet, marks, line => void (line.collapsed = false), { onlyExisting: true })
}

/** What groups change of a row or a column. */
export interface OutlineLine {
  /** -1 stands for what all lines have. */
  readonly index: number
  outlineLevel: number
  collapsed: boolean
  hidden: boolean
}

/** To be called in an action. */
export function changeOutlineLines(
  sheet: Worksheet,
  { areRows, first, last }: LineSpan,
  change: (line: OutlineLine) => void,
  options?: { readonly onlyExisting: boolean },
): void {
  if (areRows) changeRows(sheet, first, last, change, options)
  else changeColumns(sheet, first, last, change, options)
}
