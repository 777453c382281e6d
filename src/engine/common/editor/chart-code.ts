/** Loads the code for charts only when it is needed, because most documents have no charts. */
import {
  FrameContent,
  loadCharts,
  registerChartWorkbooks,
  registerLaterFrameContent,
} from '../binary/drawing/frame-records'

let loadCommands: () => Promise<unknown> = () => Promise.resolve()

/**
 * Registers a function that loads the chart commands of an editor with everything they import, which includes much of
 * the spreadsheet code. It is called when the user first selects or inserts a chart, or, with `isNeededToShow`, as soon
 * as a document contains one.
 */
export function registerChartCode(load: () => Promise<unknown>, { isNeededToShow = false } = {}): void {
  loadCommands = load
  if (!isNeededToShow) return
  for (const type of [FrameContent.Chart, FrameContent.ExtendedChart]) registerLaterFrameContent(type, loadChartCode)
}

/** Loads everything that is needed to read, draw and change charts. */
export function loadChartCode(): Promise<unknown> {
  return Promise.all([loadCharts(), loadCommands()])
}

registerChartWorkbooks(loadChartCode)
