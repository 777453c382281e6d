/** Most documents have no chart: what charts need comes with the first one, or when somebody inserts one. */
import { FrameContent, loadCharts, registerLaterFrameContent } from '../binary/drawing/frame-records'

let loadCommands: () => Promise<unknown> = () => Promise.resolve()

/**
 * `load` brings the commands that the editor has for charts, with all that they import: much of spreadsheets, too. It waits
 * for the first chart that somebody selects, unless charts can't do without it (`isNeededToShow`).
 */
export function registerChartCode(load: () => Promise<unknown>, { isNeededToShow = false } = {}): void {
  loadCommands = load
  if (!isNeededToShow) return
  for (const type of [FrameContent.Chart, FrameContent.ExtendedChart]) registerLaterFrameContent(type, loadChartCode)
}

/** From then on charts are read, drawn and changed. */
export function loadChartCode(): Promise<unknown> {
  return Promise.all([loadCharts(), loadCommands()])
}
