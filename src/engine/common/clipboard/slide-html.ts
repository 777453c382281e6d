import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { CTableFrame } from '../drawing/objects/table-frame'
import { tableCopyForDocument } from '../drawing/objects/wrap/table-wrapping'
import type { Slide } from '../../slide/model/slide'
import { drawToCanvas } from '../../slide/model/slide-picture'
import { blocksToHtml } from './blocks-to-html'
import { CopyHtmlElement } from './copy-html-element'
import { drawingsToHtml, pictureData, pictureLength } from './drawing-html'
import { plainTextOf } from './plain-text'

/** Width of the picture of a slide, in pixels. As wide as the text column of a document. */
const pictureWidth = 640

/** Largest number of slides that are painted in full size. Their pictures can still be scaled down afterwards. */
const mostInFullSize = 10
/** Largest number of slides that are painted at all. More would block the page for seconds, and be too small to read. */
const mostPainted = 50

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

/** Returns the texts of drawings, each in lines of its own. */
export function textOfDrawings(drawings: readonly GraphicObjectBase[]): string {
  return drawings
    .map(drawing => plainTextOf(drawing.getParagraphs?.() ?? []))
    .filter(text => text.trim() !== '')
    .join('')
    .replace(/\r\n$/, '')
}

/**
 * Returns HTML for other programs, with a picture of each slide in its own paragraph, or only with the text if there are
 * many slides. `longestPicture` is the largest length of each picture's data, in characters.
 */
export function slidesToHtml(slides: readonly Slide[], longestPicture = pictureLength(slides.length)): string {
  const root = new CopyHtmlElement('div')
  if (slides.length > mostPainted) {
    const text = textOfDrawings(slides.flatMap(({ drawings }) => drawings))
    for (const line of text.trimEnd().split('\r\n')) root.append(new CopyHtmlElement('p')).append(line)
    return root.innerHtml
  }
  for (const slide of slides) {
    const canvas = drawToCanvas(slide, paintedWidth(slides.length))
    const src = canvas && pictureData(canvas, longestPicture)
    if (!src) continue
    const height = Math.round((pictureWidth * slide.size.height) / slide.size.width)
    const line = new CopyHtmlElement('p')
    line.append(new CopyHtmlElement('img', { width: String(pictureWidth), height: String(height), src }))
    root.append(line)
  }
  return root.innerHtml
}
