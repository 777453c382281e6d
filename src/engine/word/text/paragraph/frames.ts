import { FontSlot } from '../../../common/libfont/font-types'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { borderRoom, isParagraph } from '../layout/paragraph-spacing'
import { finite } from '../props/text-constants'
import { fontSlotOf } from '../props/font-slot'
import { DropCap, type CFramePr } from '../props/frame-props'
import { CParagraphSpacing, LineRule } from '../props/indent-spacing'
import type { CParagraphBorders } from '../props/paragraph-props'
import { CRunProps } from '../props/run-props'
import { CRunFonts, type FontName } from '../props/run-fonts'
import { HRule, type CShading } from '../props/shading-border-measure'
import { CTextPrItem } from '../run/text-pr-item'
import { addAtCursor } from '../typing/typing'
import { compiledMarkProps, compiledProps, compiledRunProps } from './compiled-props'
import type { CParagraph } from './paragraph'
import { elementsOf, runsOf } from './paragraph-content'
import { setSpacing } from './paragraph-setters'

function frameOf(paragraph: CParagraph): Readonly<CFramePr> | undefined {
  return compiledProps(paragraph).ParaPr.FramePr
}

/**
 * Returns the paragraphs that form one frame with this one: first the paragraph itself, then those above it from the
 * nearest on, then those below it. Returns an empty array if the paragraph is not in a frame.
 */
export function getFrameParagraphs(paragraph: CParagraph): readonly CParagraph[] {
  const frame = frameOf(paragraph)
  if (!frame) return []
  const found = [paragraph]
  for (const direction of ['previous', 'next'] as const) {
    for (let next = paragraph[direction]; isParagraph(next) && frameOf(next)?.isEqual(frame); next = next[direction])
      found.push(next)
  }
  return found
}

/** Box of a frame on the page, in mm. */
interface FrameBox {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

/** Additional margin for the left and right borders of paragraphs in a frame, in mm. */
const borderMargin = 1

/** Returns the box of a frame's text, enlarged by the left, right and bottom borders of its paragraphs. */
export function getFrameBounds(paragraph: CParagraph, box: FrameBox): FrameBox {
  const paragraphs = getFrameParagraphs(paragraph)
  const last = paragraphs.at(-1)
  if (!last) return box
  const right = box.x + box.width
  let [outerLeft, outerRight] = [box.x, right]
  for (const frameParagraph of paragraphs) {
    const { Brd: borders, Ind: indent } = compiledProps(frameParagraph).ParaPr
    if (borders.Left?.hasLine) outerLeft = Math.min(outerLeft, box.x - borderRoom(borders.Left) - borderMargin)
    if (borders.Right?.hasLine) {
      const edge = Math.max(right, right - finite(indent.Right))
      outerRight = Math.max(outerRight, edge + borderRoom(borders.Right) + borderMargin)
    }
  }
  const { HRule: rule = HRule.Auto, H: height = 0 } = frameOf(paragraph)!
  const growsDown = rule === HRule.Auto || (rule === HRule.AtLeast && box.height >= height)
  const below = growsDown ? borderRoom(compiledProps(last).ParaPr.Brd.Bottom) : 0
  return { x: outerLeft, y: box.y, width: outerRight - outerLeft, height: box.height + below }
}

/** Properties of a frame, as the screens show them. */
interface FrameInterfaceProps {
  DropCap?: (typeof DropCap)[keyof typeof DropCap]
  font?: Readonly<FontName> | undefined
  Brd?: Readonly<CParagraphBorders>
  Shd?: Readonly<CShading> | undefined
}

/** Adds the font of a drop cap, and the borders and the shading that all paragraphs of the frame have in common. */
export function fillFrameProps(paragraph: CParagraph, props: FrameInterfaceProps): void {
  const paragraphs = getFrameParagraphs(paragraph)
  if (props.DropCap !== undefined && props.DropCap !== DropCap.None) {
    const first = paragraphs.toSorted((a, b) => a.index - b.index)[0] ?? paragraph
    const run = [...runsOf(first)].find(textRun => !textRun.isEmpty({ endMark: true }))
    props.font = (run ? compiledRunProps(run) : compiledMarkProps(first)).RFonts.Latin ?? undefined
  }
  const [shared, ...others] = paragraphs.map(frameParagraph => compiledProps(frameParagraph).ParaPr)
  if (!shared) return
  const common = others.reduce((result, other) => result.intersect(other), shared.copy())
  props.Brd = common.Brd
  props.Shd = common.Shd
}

/** The lines of text beside a drop cap. Lengths are in mm. */
interface DropCapPlace {
  readonly lines: number
  readonly lineHeight: number
  /** Distance from the baseline of the first line to the top of its letters. */
  readonly topOffset: number
  readonly offset: number
  readonly spaceBefore: number
}

const trialSize = 72

/**
 * Sets the font, the size and the vertical position of a drop cap, and the spacing of its paragraph, so that it is as
 * high as the lines beside it.
 */
export function fitDropCapSize(paragraph: CParagraph, runProps: Readonly<CRunProps>, place: DropCapPlace): void {
  const { lines, lineHeight, topOffset, offset, spaceBefore } = place
  const Line = lines * lineHeight - 0.001
  setSpacing(paragraph, new CParagraphSpacing({ Before: spaceBefore, After: 0, LineRule: LineRule.Exact, Line }))
  const codePoint = elementsOf(paragraph).find(element => element.codePoint)?.codePoint ?? 0x58
  const measurer = new FontTextMeasurer()
  const measure = (size: number): { readonly height: number; readonly top: number } => {
    measurer.setTextProps(
      new CRunProps({
        RFonts: runProps.RFonts,
        FontSize: size,
        FontSizeCS: size,
        Bold: runProps.Bold,
        Italic: runProps.Italic,
      }),
    )
    measurer.setFontSlot(fontSlotOf(codePoint) || FontSlot.Latin)
    const box = measurer.getGlyphBox(codePoint)
    // A space has no height of its own.
    const height = box ? box.bottom - box.top : 0
    return height > 0 && box ? { height, top: -box.top } : { height: measurer.getHeight(), top: measurer.getAscent() }
  }
  const wantedHeight = (lines - 1) * lineHeight + topOffset
  const FontSize = Math.max(Math.floor((wantedHeight / measure(trialSize).height) * trialSize * 2) / 2, 1)
  const { height, top } = measure(FontSize)
  const [descender, ascender] = [-measurer.getDescent(), measurer.getAscent()]
  const Position = (descender * lineHeight * lines) / (ascender - descender) + height - top + offset
  const RFonts = new CRunFonts({ Latin: runProps.RFonts.Latin })
  paragraph.applyToAll = true
  try {
    addAtCursor(paragraph, new CTextPrItem({ RFonts, FontSize, FontSizeCS: FontSize, Position }))
  } finally {
    paragraph.applyToAll = false
  }
}
