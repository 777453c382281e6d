/*
 * Checks with a fake clock that a rule for today's date and TODAY() formulas move on with the day.
 * Three rows hold 15, 16 and 17 May 2024, so the index of the marked row tells which day the sheet
 * was last calculated for. The first change comes from the timer and the second from the page
 * event alone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CellFill } from '../format/cell-fill'
import { CellFormat } from '../format/cell-format'
import { CondFormatTimePeriod, CondFormatType } from '../format/format-names'
import { serialOfDay } from '../format/numbers/serial-date'
import { cellRules } from '../model/conditional/cell-rules'
import { CondFormatRule } from '../model/conditional/cond-format-rule'
import { addCondFormatRule } from '../model/conditional/cond-format-list'
import { followDays } from './new-day'
import { TestScreens } from './spreadsheet.test-model'

// Months of `Date` count from 0, so 4 is May, which `serialOfDay` takes as 5.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 4, 15, 23, 59) }))
afterEach(() => void vi.useRealTimers())

test('conditional formats for dates and TODAY() are updated at midnight and when the page is shown again', async () => {
  const { editor, sheet } = await TestScreens.open({
    Sheet1: [15, 16, 17].map(day => `${serialOfDay(2024, 5, day)} | =TODAY()`),
  })
  const ranges = [sheet.getRangeByAddress('A1:A3')!.rectangle]
  const { timePeriod: type } = CondFormatType
  const dxf = new CellFormat({ fill: new CellFill() })
  addCondFormatRule(sheet, new CondFormatRule({ type, timePeriod: CondFormatTimePeriod.today, dxf, ranges }))
  const page = new EventTarget()
  followDays(editor, page)
  const redrawn = vi.fn<(address: string) => void>()
  sheet.workbook.eventBus.handle('cleanCellCache', (_id, areas) => areas.forEach(area => redrawn(area.toA1())))
  const marked = () => [0, 1, 2].filter(row => cellRules(sheet, row, 0).formats.size > 0)
  const today = () => sheet.visitCell(0, 1, cell => cell?.number)
  expect([marked(), today()]).toEqual([[0], serialOfDay(2024, 5, 15)])

  // These 60,000 ms are exactly the minute from 23:59 to midnight, so the timer fires.
  vi.advanceTimersByTime(60_000)
  expect([marked(), today()]).toEqual([[1], serialOfDay(2024, 5, 16)])
  expect(redrawn).toHaveBeenCalledWith('A1:A3')

  // Setting the clock runs no timers, so the sheet still shows 16 May until the event.
  vi.setSystemTime(new Date(2024, 4, 17, 8))
  page.dispatchEvent(new Event('visibilitychange'))
  expect([marked(), today()]).toEqual([[2], serialOfDay(2024, 5, 17)])
})
