import type { ElementPlacement } from '../paragraph/doc-element-base'
import type { CParagraph } from '../paragraph/paragraph'
import { runsOf } from '../paragraph/paragraph-content'
import { RecalcResult } from './layout-records'
import { recalculatePage } from './paragraph-layout'

export interface TestPage {
  /** In mm. */
  readonly width?: number
  readonly height?: number
  readonly x?: number
  /** Where the paragraph begins on its first page. */
  readonly y?: number
  readonly top?: number
  readonly firstPage?: number
}

/** Lays a paragraph out over as many pages as it needs. */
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
    const result = recalculatePage(paragraph, index, placement)
    if (result & RecalcResult.Finished) return paragraph
    if (result & RecalcResult.LayOutAgain) index = -1
  }
  throw new Error('The layout does not end')
}

/** The text of each line. Where floating objects part it, `|` stands between the parts. */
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
