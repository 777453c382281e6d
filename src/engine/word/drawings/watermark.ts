/*
 * Builds text and picture watermarks, puts them into page headers and takes old ones out. Both
 * exported setters follow the same path: findWatermarks collects the old drawings, createWatermark
 * makes a shape or picture that fits between the margins, and replaceWatermarks removes the old
 * ones before putIntoHeader anchors the new one. setWatermark clears the whole document, while
 * setWatermarkOfHeader only touches drawings whose outermost text is the given header. A graphic
 * that can't be made is passed along as undefined, and then nothing is inserted.
 */
import { TextAnchor, TextWrap } from '../../common/base/constants/drawing-codes'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { createPicture } from '../../common/drawing/control/commands/drawing-builders'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { getPictureFill, setPictureFill } from '../../common/drawing/objects/picture/image-ids'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { addTextContent, createShape } from '../../common/drawing/objects/shape/shape-factory'
import { CEffectAlphaModFix, noFill, solidFillFromRgb } from '../../common/drawing/format/fills'
import { CLineSpec } from '../../common/drawing/format/lines'
import { CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { CTransform2D } from '../../common/drawing/format/transform'
import { imageLoader } from '../../common/images/image-loader'
import type { CBlockContainer } from '../blocks/block-container'
import { applyingToAll, paragraphsOf } from '../blocks/container-selection'
import { addToParagraph, typeTextIn } from '../blocks/container-typing'
import { controlsAround } from '../controls/form-list'
import { getPartOfPage } from '../document/commands/header-footer-commands'
import type { Document } from '../document/document'
import { outermostText } from '../document/document-texts'
import type { CHeaderFooterPart } from '../sections/header-footer-part'
import { createWatermarkControl, findWatermarkRun } from '../controls/watermark-control'
import { insertItems, removeItem } from '../text/containers/item-rows'
import { putAtPlace, removeFromParagraph } from '../text/floating/drawing-moves'
import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingAlignH,
  DrawingAlignV,
  DrawingRelationH,
  DrawingRelationV,
} from '../text/floating/drawing-position'
import { CDrawingPlacement, DrawingType, WrapKind, type CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { isWatermarkDrawing } from '../text/floating/watermark-names'
import { correctContent } from '../text/paragraph/content-correction'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { CTextPrItem } from '../text/run/text-pr-item'
import { CTextRun } from '../text/run/text-run'
import { allDrawings } from './drawing-holders'
import { leaveDrawings } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'
import { holderFor } from './insert-drawing'

/**
 * The two forms are told apart by the presence of `text`, even if it is blank. A blank text gives
 * no watermark.
 */
export type WatermarkSettings =
  /**
   * A single line of text, as large as the page margins allow. By default, it runs from the lower left to the upper
   * right.
   */
  | { readonly text: string; readonly isDiagonal?: boolean }
  /**
   * A picture. `scale` is a factor of its natural size. Without it, the picture is as large as the page margins allow.
   */
  | { readonly pictureUrl: string; readonly scale?: number }

/** Name prefix by which other programs recognise watermarks. */
const watermarkName = 'PowerPlusWaterMarkObject'
/**
 * In thousandths of a percent, so 100,000 would be fully opaque.
 */
const halfOpaque = 50_000
const grey = 0xc0
/**
 * Font size in points for the trial layout in createText, from which the final size is scaled.
 */
const measuringSize = 100
/**
 * In radians. The negative angle turns the text counterclockwise, so that it rises to the right.
 */
const diagonal = -Math.PI / 4

interface Room {
  readonly width: number
  readonly height: number
}

/**
 * Sets the watermark behind the text of all pages that share this page's header, and removes all existing ones, because
 * files can have one in each header. If `settings` is undefined, watermarks are only removed. Changes aren't tracked,
 * because the old watermark would stay visible. Part of the caller's undo step.
 */
export function setWatermark(
  manager: WordDrawingsManager,
  page: number,
  settings: WatermarkSettings | undefined,
): CParagraphDrawing | undefined {
  return runWithoutTrackedRevisions(() => {
    // The old watermarks are collected before the new one is added, so the new one can't be
    // removed with them.
    return replaceWatermarks(manager, findWatermarks(manager), () => settings && addWatermark(manager, page, settings))
  })
}

/**
 * Replaces watermarks with the result of `add`, which can reuse their content control. Controls that stay empty are
 * removed.
 */
function replaceWatermarks<Result>(
  manager: WordDrawingsManager,
  watermarks: readonly CParagraphDrawing[],
  add: () => Result,
): Result {
  // The controls are looked up while the watermarks are still in their runs, because the way from
  // a drawing to its controls goes through its run.
  const controls = watermarks.flatMap(({ run }) => controlsAround(run))
  for (const watermark of watermarks) {
    // A selected drawing has to be left before it is removed, or the selection would refer to a
    // drawing that is no longer in the document.
    if (manager.selectedDrawings.some(drawing => drawing === watermark.graphic)) leaveDrawings(manager)
    removeFromParagraph(watermark)
  }
  const result = add()
  // This has to come after `add`, which looks for an existing watermark control to fill. A reused
  // control isn't empty any more and stays. Controls without a gallery also stay, even if they are
  // empty.
  for (const control of controls) if (control.docPartGallery && control.isEmpty()) removeItem(control)
  return result
}

function addWatermark(
  manager: WordDrawingsManager,
  page: number,
  settings: WatermarkSettings,
): CParagraphDrawing | undefined {
  const { document, layout } = manager
  const { left, top, right, bottom } = layout.pageBoxOf(page).text
  const graphic = createWatermark(manager, settings, { width: right - left, height: bottom - top })
  // Without a graphic, which is the case for a blank text or a picture of unknown size, the header
  // isn't even looked up.
  const header = graphic && getPartOfPage(document, page, 'header')
  return header && putIntoHeader(document, header, graphic)
}

/**
 * Sets the watermark of a single header. `room` is the size between the margins of its pages, in mm. Part of the
 * caller's undo step.
 */
export function setWatermarkOfHeader(
  manager: WordDrawingsManager,
  header: CHeaderFooterPart,
  settings: WatermarkSettings,
  room: Room,
): void {
  runWithoutTrackedRevisions(() => {
    // A watermark can sit in a text nested in the header, so the outermost text around it is
    // compared rather than its direct container.
    const watermarks = findWatermarks(manager).filter(
      ({ outerContainer }) => outermostText(outerContainer) === header.content,
    )
    const graphic = createWatermark(manager, settings, room)
    // This also runs without a graphic, so a blank text removes the watermarks of this header.
    replaceWatermarks(manager, watermarks, () => graphic && putIntoHeader(manager.document, header, graphic))
  })
}

function putIntoHeader(
  document: Document,
  { content }: CHeaderFooterPart,
  graphic: GraphicObjectBase,
): CParagraphDrawing | undefined {
  // Prefers the run of a watermark control that is already there, which is how a control emptied
  // by replaceWatermarks gets used again. A header without paragraphs can't take a watermark.
  const run = findWatermarkRun(content) ?? addWatermarkRun(content)
  if (!run) return undefined
  const drawing = holderFor(
    graphic,
    new CDrawingPlacement({
      DrawingType: DrawingType.Anchor,
      WrapKind: WrapKind.None,
      BehindDoc: true,
      LayoutInCell: false,
      PositionH: new CDrawingPositionH({
        RelativeFrom: DrawingRelationH.margin,
        Align: true,
        Value: DrawingAlignH.center,
      }),
      PositionV: new CDrawingPositionV({
        RelativeFrom: DrawingRelationV.margin,
        Align: true,
        Value: DrawingAlignV.center,
      }),
    }),
  )
  // The new drawing isn't in the document yet, hence the 1. With three other drawings, its id is 4
  // and its name ends in 4.
  const count = allDrawings(document).length + 1
  drawing.docPr = new CNvCommonProps({ id: count, name: `${watermarkName}${count}` }).share()
  drawing.relativeHeight = 0
  putAtPlace(drawing, { run, position: 0 })
  return drawing
}

/**
 * Puts a control with an empty run at the very start of the header's first paragraph and returns
 * the run, so that the caller can place the drawing in it.
 */
function addWatermarkRun(header: CBlockContainer): CTextRun | undefined {
  const [paragraph] = paragraphsOf(header)
  if (!paragraph) return undefined
  const run = new CTextRun(paragraph)
  insertItems(paragraph, 0, [createWatermarkControl(run)])
  correctContent(paragraph)
  return run
}

/**
 * The result is a separate array, so callers can go through it while they remove the drawings from
 * the document.
 */
export function findWatermarks({ document }: WordDrawingsManager): readonly CParagraphDrawing[] {
  return allDrawings(document).filter(isWatermarkDrawing)
}

function createWatermark(
  manager: WordDrawingsManager,
  settings: WatermarkSettings,
  room: Room,
): GraphicObjectBase | undefined {
  if ('text' in settings) {
    const { text, isDiagonal = true } = settings
    // Each stretch of white space becomes one space, so line breaks can't split the watermark:
    // "Top\n secret" becomes "Top secret".
    return text.trim() === '' ? undefined : createText(manager, text.replaceAll(/\s+/g, ' '), room, isDiagonal)
  }
  const { pictureUrl, scale } = settings
  const natural = imageLoader.getNaturalSize(pictureUrl)
  if (!natural) return undefined
  // The smaller ratio keeps the proportions and fits both sides. A picture of 80 × 60 mm in a room
  // of 160 × 240 mm gets min(2, 4) = 2 and becomes 160 × 120 mm. A given `scale` is used as it is,
  // even if the picture then exceeds the margins.
  const factor = scale ?? Math.min(room.width / natural.width, room.height / natural.height)
  const picture = createPicture(pictureUrl, natural.width * factor, natural.height * factor)
  const fill = getPictureFill(picture)?.copy()
  if (fill) {
    // Replaces all effects the fill had. The change is made on a copy, which is then set as a
    // whole.
    fill.effects = [new CEffectAlphaModFix({ amt: halfOpaque })]
    setPictureFill(picture, fill)
  }
  return picture
}

/**
 * Writes the text twice: first at a trial size to measure it, then at the size that makes it fill
 * the room. The frame of the shape is set last, from the same measurement.
 */
function createText({ document }: WordDrawingsManager, text: string, room: Room, isDiagonal: boolean): Shape {
  const shape = createShape('rect', { x: 0, y: 0, ...room }, { theme: document.theme, isWordShape: true })
  drawingFields.deleted.set(shape, false)
  const look = shape.props.spPr.copy()
  look.fill = noFill()
  look.ln = new CLineSpec({ fill: noFill() })
  drawingFields.spPr.set(shape, look)
  // Without insets and wrapping, the measured size is that of the bare line, whatever the width of
  // the shape.
  const insets = { lIns: 0, tIns: 0, rIns: 0, bIns: 0 }
  drawingFields.bodyPr.set(shape, new CTextBodyProps({ ...insets, anchor: TextAnchor.ctr, wrap: TextWrap.none }))
  const content = addTextContent(shape)
  typeTextIn(content, text)
  const pale = solidFillFromRgb(grey, grey, grey).copy()
  pale.addColorMod('alpha', halfOpaque)
  // Formats the whole content instead of a selection, so the second call replaces the trial size
  // everywhere.
  const write = (FontSize: number): void =>
    applyingToAll(content, () => addToParagraph(content, new CTextPrItem({ FontSize, TextFill: pale })))
  write(measuringSize)
  // The text has to be laid out right here, because its measured size is read in the next line.
  shape.recalculate()
  const { width = 0, height = 0 } = shape.shownText?.measured ?? {}
  // The lower limit is the font size itself, about 35 mm for 100 points. It also keeps the
  // divisions below from dividing by zero.
  const lineHeight = Math.max(height, measuringSize * millimetresPerPoint)
  // The width and height of a box that is rotated by 45° are the sum of its sides divided by √2.
  const factor = isDiagonal
    ? (Math.min(room.width, room.height) * Math.SQRT2) / Math.max(width + lineHeight, 1)
    : Math.min(room.width / Math.max(width, 1), room.height / lineHeight)
  // In a room of 160 × 240 mm, a line of 365 × 35 mm gets 160 × √2 / 400 ≈ 0.566 on the diagonal,
  // so size 56. Horizontally it gets min(160 / 365, 240 / 35) ≈ 0.438, so size 43. Rounding down
  // keeps the text from outgrowing its frame.
  write(Math.max(1, Math.floor(measuringSize * factor)))
  const frame = { offX: 0, offY: 0, extX: width * factor, extY: lineHeight * factor }
  // Copies the properties again, because they now include the missing fill and outline set above.
  // Starting from an earlier copy would lose them.
  const placed = shape.props.spPr.copy()
  placed.xfrm = new CTransform2D({ ...frame, rot: isDiagonal ? diagonal : 0 })
  drawingFields.spPr.set(shape, placed)
  return shape
}
