import { platform } from '../../common/base/platform'
import { SerialDate } from '../format/numbers/serial-date'
import type { SpreadsheetEditor } from './spreadsheet-editor'

/**
 * What reads the date goes by the new day without waiting for a change: at midnight, and when a page is shown again whose timers
 * stood still.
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

/** In milliseconds. */
function timeToMidnight(): number {
  const now = platform.now()
  return new Date(now).setHours(24, 0, 0, 0) - now
}
