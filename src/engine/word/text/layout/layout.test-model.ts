import type { ElementPlacement } from '../paragraph/doc-element-base'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { RecalcResult } from './layout-records'
import { recalculatePart } from './paragraph-layout'

/** Page for a test paragraph. All lengths are in mm. */
export interface TestPage {
  /** Width of the text area. */
  readonly width?: number
  /** Height of the text area. */
  readonly height?: number
  /** Left edge of the text area. */
  readonly x?: number
  /** Top of the paragraph on its first page. */
  readonly y?: number
  /** Top of the text area on each page. */
  readonly top?: number
  readonly firstPage?: number
}

/** Lays out a paragraph on as many pages as it needs. */
export function layOut(paragraph: CParagraph, page: TestPage = {}): CParagraph {
  const { width = 100, height = 1000, x = 20, top = 10, y = top, firstPage = 0 } = page
  for (let index = 0; index < 10_000; index++) {
    const placement: ElementPlacement = {
      x,
      y: index === 0 ? y : top,
      xLimit: x + width,
      yLimit: top + height,
      page: firstPage + index,
      column: 0,
    }
    const result = recalculatePart(paragraph, index, placement)
    if (result & RecalcResult.Finished) return paragraph
    if (result & RecalcResult.LayOutAgain) index = -1
  }
  throw new Error('The layout does not end')
}

/** Returns the text of each line. Parts that are separated by floating objects are joined with "|". */
export function linesOf(paragraph: CParagraph): readonly string[] {
  const runs = [...runsOf(paragraph)]
  return paragraph.lines.map(({ ranges }) =>
    ranges
      .map(({ startRun, start, endRun, end }) =>
        runs
          .slice(startRun, endRun + 1)
          .map(({ elements }, i) =>
            elements
              .slice(i === 0 ? start : 0, startRun + i === endRun ? end : elements.length)
              .map(({ codePoint }) => (codePoint === undefined ? '' : String.fromCodePoint(codePoint)))
              .join(''),
          )
          .join(''),
      )
      .join('|'),
  )
}
