/** Requests of slicers to the view. Their handlers are registered when the first slicer is loaded. */
import type { WorkbookEvents } from '../../model/book/workbook-events'
import type { BookView } from '../book/book-view'

interface SlicerAnswers {
  apply(view: BookView, ...args: Parameters<WorkbookEvents['applySlicerValues']>): void
}

export const slicerAnswers: SlicerAnswers = { apply() {} }

export function registerSlicerAnswers(answers: SlicerAnswers): void {
  Object.assign(slicerAnswers, answers)
}
