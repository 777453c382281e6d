import type { DocumentRenderer } from '../../common/graphics/command-stream/document-renderer'
import { printPages } from '../../common/page/print-pages'
import type { CPresentation } from '../model/presentation'
import { drawSlidePage } from '../model/slide-painting'

interface PrintOptions {
  /** Whether only the slides that are selected among the thumbnails are printed. Has no effect in the master view. */
  readonly isOnlySelected?: boolean
}

/**
 * Writes all slides that aren't hidden, for printing or for another program. If there are none, writes one empty page.
 */
export function buildPrintStream(
  presentation: CPresentation,
  renderer: DocumentRenderer,
  { isOnlySelected = false }: PrintOptions = {},
): void {
  const { slides, selectedPages, isMasterView, size, coreProps } = presentation
  const { title, creator, subject, keywords } = coreProps.props
  renderer.writeStrings({ title, author: creator, subject, keywords })
  const isWanted = isOnlySelected && !isMasterView ? new Set<unknown>(selectedPages) : undefined
  const printed = slides.filter(slide => !slide.isHidden && isWanted?.has(slide) !== false)
  const pages = printed.map(slide => ({
    ...size,
    draw: (target: Parameters<typeof drawSlidePage>[0]) => drawSlidePage(target, slide, { isForShow: true }),
  }))
  printPages(renderer, pages.length > 0 ? pages : [{ ...size, draw() {} }])
}
