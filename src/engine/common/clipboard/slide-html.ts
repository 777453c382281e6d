import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { CTableFrame } from '../drawing/objects/table-frame'
import { tableCopyForDocument } from '../drawing/objects/wrap/table-wrapping'
import type { Slide } from '../../slide/model/slide'
import { drawToCanvas } from '../../slide/model/slide-picture'
import { blocksToHtml } from './blocks-to-html'
import { CopyHtmlElement } from './copy-html-element'
import { drawingsToHtml, pictureData, pictureLength } from './drawing-html'

/** Width of the picture of a slide, in pixels. As wide as the text column of a document. */
const pictureWidth = 640

/** Largest number of slides that are painted in full size. Their pictures can still be scaled down afterwards. */
const mostInFullSize = 10

/**
 * Returns the width at which each slide is painted, in pixels. Many slides only get the pixels that there is room for.
 */
function paintedWidth(slideCount: number): number {
  const room = slideCount > mostInFullSize ? pictureLength(slideCount) / pictureLength(1) : 1
  return Math.ceil(2 * pictureWidth * Math.sqrt(room))
}

/**
 * Returns HTML for other programs, with tables as tables, and all other drawings as pictures. With `isSelectedOnly`,
 * tables have only their selected cells.
 */
export function tablesAndPicturesToHtml(
  drawings: readonly GraphicObjectBase[],
  options?: { readonly isSelectedOnly: boolean },
): string {
  const others = drawings.filter(drawing => !(drawing instanceof CTableFrame))
  const tables = drawings.flatMap(drawing =>
    drawing instanceof CTableFrame ? (tableCopyForDocument(drawing, options) ?? []) : [],
  )
  return blocksToHtml(tables) + (others.length > 0 ? drawingsToHtml(others) : '')
}

/** Returns HTML for other programs, with a picture of each slide in its own paragraph. */
export function slidesToHtml(slides: readonly Slide[]): string {
  const root = new CopyHtmlElement('div')
  for (const slide of slides) {
    const canvas = drawToCanvas(slide, paintedWidth(slides.length))
    const src = canvas && pictureData(canvas, pictureLength(slides.length))
    if (!src) continue
    const height = Math.round((pictureWidth * slide.size.height) / slide.size.width)
    const line = new CopyHtmlElement('p')
    line.append(new CopyHtmlElement('img', { width: String(pictureWidth), height: String(height), src }))
    root.append(line)
  }
  return root.innerHtml
}
