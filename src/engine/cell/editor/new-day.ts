import { platform } from '../../common/base/platform'
import { SerialDate } from '../format/numbers/serial-date'
import type { SpreadsheetEditor } from './spreadsheet-editor'

/**
 * Recalculates formulas and rules that use the current date when a new day has begun. This is checked at midnight, and
 * when the page is shown again because its timers may have been paused.
 */
export function followDays(editor: Pick<SpreadsheetEditor, 'workbook'>, page: EventTarget): void {
  let day = SerialDate.today().toSerial()
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = (): void => {
    const today = SerialDate.today().toSerial()
    if (today !== day) editor.workbook.dependencyGraph.recalculate(undefined, { evenWhenClean: true })
    day = today
    clearTimeout(timer)
    timer = setTimeout(look, timeToMidnight())
  }
  page.addEventListener('visibilitychange', look)
  look()
}

/** Returns the time until midnight, in milliseconds. */
function timeToMidnight(): number {
  const now = platform.now()
  return new Date(now).setHours(24, 0, 0, 0) - now
}
