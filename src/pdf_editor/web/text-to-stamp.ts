/**
 * Text of the user as a picture. The library writes text into files in fonts that lack most of the world's scripts, so
 * it travels as a stamp; in the viewer it stays text.
 */

import { core } from './pdf-library'

/** Pixels for each unit of the page. */
const PICTURE_SCALE = 3
/** As the viewer shows text. */
export const LINE_HEIGHT = 1.35

/** An annotation in the form in which the library takes it to the file. */
export interface AnnotationRecord {
  annotationType?: number
  pageIndex: number
  /** The annotation of the file that this record changes or removes. */
  id?: string | null
  popupRef?: string
  deleted?: boolean
}

export interface StampRecord extends AnnotationRecord {
  /** Left, bottom, right and top on the unturned page. */
  rect: number[]
  /** Degrees by which the page is turned when it is shown. */
  rotation: number
  /** Stamps with the same picture share its name, and only one of them has to carry it. */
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
  /** Red, green and blue up to 255. */
  color: number[]
}

export function isTextRecord(record: AnnotationRecord): record is TextRecord {
  return record.annotationType === core.AnnotationEditorType.FREETEXT
}

/** @param bitmapId unlike that of any other stamp in the file */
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
    // A line that runs over the page's edge is narrowed rather than cut.
    drawLines(context, { lines: value.split('\n'), fontSize, top: 0, left: 0, maxWidth: width })
  })
}

/** A picture of what is drawn in the page's units into a place on it, upright whatever way the page is turned. */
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
  /** Where lines begin, end or have their middle, as the context aligns them. */
  left: number
  maxWidth: number
}

/** Lines under each other as the viewer shows them. */
export function drawLines(context: OffscreenCanvasRenderingContext2D, text: TextLines): void {
  const { lines, fontSize, top, left, maxWidth } = text
  context.font = `${fontSize}px sans-serif`
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = context.measureText('')
  const baseline = top + (fontSize * LINE_HEIGHT + ascent - descent) / 2
  for (const [index, line] of lines.entries())
    context.fillText(line, left, baseline + index * fontSize * LINE_HEIGHT, maxWidth)
}
