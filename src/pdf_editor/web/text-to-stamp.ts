/**
 * Converts the user's texts to pictures. The library writes texts into files with fonts that don't support most scripts
 * of the world. So a text is saved as a stamp, but remains a text in the viewer.
 */

import { core } from './pdf-library'

/** Pixels per unit of the page. */
const PICTURE_SCALE = 3
/** Line height as a multiple of the font size, which is the same in the viewer. */
export const LINE_HEIGHT = 1.35

/** An annotation in the format in which the library writes it to the file. */
export interface AnnotationRecord {
  annotationType?: number
  pageIndex: number
  /** Id of the annotation in the file that this record changes or removes. */
  id?: string | null
  popupRef?: string
  deleted?: boolean
}

export interface StampRecord extends AnnotationRecord {
  /** Left, bottom, right and top edge on the unrotated page. */
  rect: number[]
  /** Rotation with which the page is shown, in degrees. */
  rotation: number
  /** Name of the picture. Stamps with the same picture share it, and only one of them needs the picture itself. */
  bitmapId: string
  bitmap?: ImageBitmap
  isSvg: false
  structTreeParentId: null
}

interface TextRecord extends AnnotationRecord {
  rect: number[]
  rotation: number
  value: string
  fontSize: number
  /** Red, green and blue, from 0 to 255. */
  color: number[]
}

export function isTextRecord(record: AnnotationRecord): record is TextRecord {
  return record.annotationType === core.AnnotationEditorType.FREETEXT
}

/** Creates a stamp from a text. `bitmapId` must be unique in the file. */
export function textToStamp(text: TextRecord, bitmapId: string): StampRecord {
  return createStamp(text, bitmapId, drawText(text))
}

export function createStamp(
  { pageIndex, rect, rotation }: Pick<StampRecord, 'pageIndex' | 'rect' | 'rotation'>,
  bitmapId: string,
  bitmap?: ImageBitmap,
): StampRecord {
  return {
    annotationType: core.AnnotationEditorType.STAMP,
    pageIndex,
    rect,
    rotation,
    bitmapId,
    ...(bitmap && { bitmap }),
    isSvg: false,
    structTreeParentId: null,
  }
}

function drawText({ rect, rotation, value, fontSize, color }: TextRecord): ImageBitmap {
  return drawUpright({ rect, rotation }, (context, width) => {
    context.fillStyle = `rgb(${color.join()})`
    // If a line is too long for the page, its letters become narrower.
    drawLines(context, { lines: value.split('\n'), fontSize, top: 0, left: 0, maxWidth: width })
  })
}

/**
 * Creates a picture for a rectangle on a page. `draw` uses the units of the page. The picture is upright regardless of
 * the page rotation.
 */
export function drawUpright(
  { rect: [left = 0, bottom = 0, right = 0, top = 0], rotation }: Pick<StampRecord, 'rect' | 'rotation'>,
  draw: (context: OffscreenCanvasRenderingContext2D, width: number, height: number) => void,
): ImageBitmap {
  const sides = [right - left, top - bottom]
  const [width = 0, height = 0] = rotation % 180 === 0 ? sides : sides.reverse()
  const pixelsOf = (side: number) => Math.max(1, Math.ceil(side * PICTURE_SCALE))
  const canvas = new OffscreenCanvas(pixelsOf(width), pixelsOf(height))
  const context = canvas.getContext('2d')!
  context.scale(PICTURE_SCALE, PICTURE_SCALE)
  draw(context, width, height)
  return canvas.transferToImageBitmap()
}

interface TextLines {
  lines: readonly string[]
  fontSize: number
  top: number
  /** Horizontal position of the lines. Depending on the text alignment, they begin, end or are centred there. */
  left: number
  maxWidth: number
}

/** Draws lines of text below each other, with the same line height as the viewer. */
export function drawLines(context: OffscreenCanvasRenderingContext2D, text: TextLines): void {
  const { lines, fontSize, top, left, maxWidth } = text
  context.font = `${fontSize}px sans-serif`
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = context.measureText('')
  const baseline = top + (fontSize * LINE_HEIGHT + ascent - descent) / 2
  for (const [index, line] of lines.entries())
    context.fillText(line, left, baseline + index * fontSize * LINE_HEIGHT, maxWidth)
}
