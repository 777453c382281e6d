/** A presentation with content that only other programs write. */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { writePptyFile } from '../../../engine/common/binary/slide/ppty-file'
import { parseTextEnvelope, writeTextEnvelope } from '../../../engine/common/binary/text-envelope'
import { ThemeColorSlot } from '../../../engine/common/base/constants/drawing-codes'
import { CColorModifierList } from '../../../engine/common/drawing/format/color-modifiers'
import { rgbColor, schemeColor } from '../../../engine/common/drawing/format/colors'
import {
  CEffectDuotone,
  CFillSpec,
  CPictureFillSpec,
  noFill,
  solidFillFromRgb,
} from '../../../engine/common/drawing/format/fills'
import { createDefaultShapeStyle, CStyleRef } from '../../../engine/common/drawing/format/shape-styles'
import { themeFields } from '../../../engine/common/drawing/format/theme'
import { drawingFields, shapeFields } from '../../../engine/common/drawing/objects/drawing-props'
import { createShape } from '../../../engine/common/drawing/objects/shape/shape-factory'
import { commentList, CSlideComment, CSlideCommentData } from '../../../engine/slide/model/comments/slide-comment'
import { CSlideBackground, pageFields } from '../../../engine/slide/model/page-props'
import type { CPresentation } from '../../../engine/slide/model/presentation'
import { presentationFields } from '../../../engine/slide/model/presentation-props'
import type { Slide } from '../../../engine/slide/model/slide'
import { SlideLayoutType } from '../../../engine/slide/model/slide-codes'
import { addDrawing } from '../../../engine/slide/model/slide-page'
import {
  c_oZylSlideTransitionTypes,
  CZylSlideTransition,
  transitionOptions,
} from '../../../engine/slide/model/slide-transition'
import { CParagraphProps, Jc } from '../../../engine/word/text/props/paragraph-props'
import { CRunProps } from '../../../engine/word/text/props/run-props'
import { CTextListStyle } from '../../../engine/word/text/styles/text-list-style'
import { PresentationWriter, write } from './talk'

/** Returns the presentation as a file. `picture` is the image id of its background. */
export function writeReceivedPresentation(picture: string): Uint8Array {
  const presentation = objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const talk = new PresentationWriter()
      const slide = talk.add(SlideLayoutType.titleOnly, ['A path through the moor'])
      paintBackground(talk.presentation, picture)
      addColoredTitle(slide)
      addTextBox(slide)
      addComments(slide)
      const { Clock: type } = c_oZylSlideTransitionTypes
      pageFields.transition.set(slide, new CZylSlideTransition({ type, option: transitionOptions.clockwise }))
      return talk.presentation
    }),
  )
  const payload = parseTextEnvelope(writePptyFile(presentation)).data.slice()
  const spokes = [...new TextEncoder().encode('spokes')].flatMap(letter => [letter, 0])
  replaceByte(payload, [...spokes, 2, 2, 0, 0, 0], 0x34)
  // Changes the number of the second comment, which is stored before its horizontal position.
  replaceByte(payload, [3, 226, 0, 0, 0], 1, -4)
  return writeTextEnvelope('PPTY', payload)
}

/** Gives all slides a picture in light and dark brown. The colours come from the reference to the theme. */
function paintBackground({ slideMasters: [master] }: CPresentation, picture: string): void {
  if (!master?.theme) return
  const brown = (name: string, value: number) => schemeColor(ThemeColorSlot.phClr, CColorModifierList.of([name, value]))
  const effects = [new CEffectDuotone({ colors: [brown('shade', 40_000), brown('tint', 80_000)] })]
  const fmtScheme = master.theme.props.fmtScheme.copy()
  fmtScheme.bgFillStyleLst = [new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId: picture, effects }) })]
  themeFields.fmtScheme.set(master.theme, fmtScheme.share())
  const bgRef = new CStyleRef({ idx: 1001, color: rgbColor(110, 70, 40) })
  pageFields.background.set(master, new CSlideBackground({ bgRef }))
}

/** Gives the title white text on blue, although titles have no fill on the master. */
function addColoredTitle({ drawings: [title], master }: Slide): void {
  const [ofMaster] = master?.drawings ?? []
  if (ofMaster) shapeFields.fill.set(ofMaster, noFill())
  if (title) drawingFields.style.set(title, createDefaultShapeStyle())
}

/**
 * Adds a text box whose text is yellow and centred. This is only set in the style of the presentation, not in that of
 * its master.
 */
function addTextBox(slide: Slide): void {
  const style = new CTextListStyle()
  const DefaultRunPr = new CRunProps({ FontSize: 24, FontSizeCS: 24, Unifill: solidFillFromRgb(255, 240, 90) })
  style.setLevel(0, new CParagraphProps({ Jc: Jc.Center, DefaultRunPr }))
  if (slide.presentation) presentationFields.defaultTextStyle.set(slide.presentation, style.share())
  const box = createShape('rect', { x: 60, y: 80, width: 220, height: 20 }, { theme: slide.theme })
  drawingFields.style.set(box, undefined)
  write(box, 'Bring boots, and a map')
  addDrawing(slide, box)
}

function addComments(slide: Slide): void {
  const comments = ['Which map?', 'The one from the station'].map((text, index) => {
    const data = new CSlideCommentData({ text, userId: 'ann', userName: 'Ann' })
    return new CSlideComment(data.share(), 10 * index, 10)
  })
  commentList.insert(slide, 0, comments)
}

/**
 * Replaces one byte of the payload. The bytes `before` must occur exactly once in it. `offset` is counted from their
 * first byte; by default, the byte after them is replaced.
 */
function replaceByte(payload: Uint8Array, before: readonly number[], value: number, offset = before.length): void {
  const isHere = (start: number): boolean => before.every((byte, index) => payload[start + index] === byte)
  const starts = [...payload.keys()].filter(isHere)
  if (starts.length !== 1) throw new Error(`The payload has ${starts.length} such places`)
  payload[starts[0]! + offset] = value
}
