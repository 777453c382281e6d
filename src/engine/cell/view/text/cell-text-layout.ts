import { codePointsOf } from '../../../common/base/code-points'
import { type GraphemeId, NoGrapheme, type TextDirection } from '../../../common/libfont/font-types'
import type { ThemeColors } from '../../../common/drawing/format/colors'
import type { CellFont } from '../../format/cell-font'
import { DefaultStyles } from '../../format/style-cache'
import { TextRun } from '../../model/cells/cell-access'
import { type DrawingContext, layoutResolution, type PixelArea } from './drawing-context'
import { shapeCharacters } from './glyph-clusters'
import { type ShownFont, shownFont } from './shown-font'
import {
  breakLines,
  CharacterMark,
  computeLines,
  isLineBreak,
  keepInRoom,
  lineMetrics,
  type LineSizes,
  stackLetters,
  type TextLine,
} from './text-lines'

/** Where lines stand in the width that they are given: on the screen's left or right, whatever the text's direction. */
export type LineAlign = 'left' | 'center' | 'right' | 'justify'

export interface CellTextFlags {
  /** Lines wrap at the greatest width. */
  readonly wraps?: boolean
  readonly align?: LineAlign
  /** The letters stand below each other. */
  readonly isStacked?: boolean
  /** Unset, the first letter that has a direction decides. */
  readonly direction?: TextDirection | undefined
}

/** Width in pixels at the present zoom; height, and the last line's baseline below the top, in pixels at zoom 1. */
export interface TextMetrics {
  readonly width: number
  readonly height: number
  readonly baseline: number
}

const defaultFlags: CellTextFlags = {}

export interface TextObstacle extends PixelArea {
  /** Lines that have no room beside it between these two reach below it: they begin at its other side. */
  readonly from?: number
  readonly to?: number
}

/**
 * The text of one cell as characters with widths, glyphs and lines. Measuring, breaking, drawing and the caret stand in the
 * modules beside this one. Indexes count characters, not UTF-16 units; "\r\n" is one character.
 */
export class CellTextLayout {
  context: DrawingContext
  flags: CellTextFlags = defaultFlags
  fragments: readonly TextRun[] = []

  // By character

  readonly codePoints: number[] = []
  /** Advances in pixels at the present zoom. */
  readonly widths: number[] = []
  /** The same at zoom 1 and 96 pixels an inch: by them lines wrap. Of texts that can wrap only. */
  readonly layoutWidths: number[] = []
  /** Of a cluster, one character has the glyph. */
  readonly glyphs: GraphemeId[] = []
  readonly marks: number[] = []
  readonly fontIndexes: number[] = []

  /** One for each fragment; at least one. */
  fonts: readonly ShownFont[] = []
  /** Of the fonts, 0xRRGGBB; undefined for the default colour. */
  colors: readonly (number | undefined)[] = []
  lines: readonly TextLine[] = []
  /** In degrees, clockwise: how the text is turned when it is drawn. */
  angle = 0
  /** Texts are cut off outside, in pixels; a turned text before it is turned. */
  clip: Readonly<PixelArea> | undefined
  /** Lines that would reach into this part of the canvas from its side stand beside it. */
  obstacle: Readonly<TextObstacle> | undefined
  /** Of characters without a colour of their own, 0xRRGGBB. */
  defaultColor = 0
  /** For the colours of fonts. */
  private readonly getTheme: () => ThemeColors | undefined

  constructor(context: DrawingContext, getTheme: () => ThemeColors | undefined = () => undefined) {
    this.context = context
    this.getTheme = getTheme
  }

  /** Lays the text out and measures it. `maxWidth`: in pixels at zoom 1 and 96 pixels an inch; lines wrap there. */
  measureText(text: string | readonly TextRun[], flags = defaultFlags, maxWidth = Infinity): TextMetrics {
    this.setTextFragments(typeof text === 'string' ? [new TextRun(text)] : text, flags)
    return this.breakAt(maxWidth)
  }

  /** The fonts of the fragments are complete; one without has the default font. `shape` gives the characters their glyphs. */
  setTextFragments(
    fragments: readonly TextRun[],
    flags = defaultFlags,
    shape: (layout: CellTextLayout) => void = shapeCharacters,
  ): void {
    this.fragments = fragments
    this.flags = flags
    for (const list of [this.codePoints, this.widths, this.layoutWidths, this.glyphs, this.marks, this.fontIndexes]) {
      list.length = 0
    }
    this.lines = []
    this.fonts = fragments.length > 0 ? fragments.map(({ font }) => fontOf(font)) : [fontOf(undefined)]
    const theme = this.getTheme()
    this.colors = fragments.map(({ font }) => font?.color?.getRgb(theme))
    fragments.forEach(({ text }, index) => this.addCharacters(text, index))
    shape(this)
  }

  /** Lines wrap at the width, if the flags say so. */
  breakAt(maxWidth: number): TextMetrics {
    if (this.flags.isStacked) stackLetters(this)
    else if (this.flags.wraps) breakLines(this, maxWidth)
    const metrics = computeLines(this)
    if (!this.flags.wraps || !Number.isFinite(maxWidth)) return metrics
    const room = this.pixelsOf(maxWidth)
    keepInRoom(this, room)
    return { ...metrics, width: Math.min(metrics.width, Math.round(room)) }
  }

  /** Of a width at zoom 1 and 96 pixels an inch, on the canvas. */
  pixelsOf(width: number): number {
    const { resolutionX, zoom } = this.context
    return (width * resolutionX * zoom) / layoutResolution
  }

  /** In pixels at zoom 1. */
  lineSizesOf(font: ShownFont = fontOf(undefined)): LineSizes {
    const { height, baseline, scriptOffset, ascent, descent } = lineMetrics(font.size, font.verticalAlign, font.metrics)
    const pixels = this.context.resolutionY / 72
    return {
      height: height * pixels,
      baseline: baseline * pixels,
      scriptOffset: scriptOffset * pixels,
      ascent: ascent * pixels,
      descent: descent * pixels,
    }
  }

  private addCharacters(text: string, fontIndex: number): void {
    const { isSkipped, isRepeated } = this.fonts[fontIndex]!
    const mark = (isSkipped ? CharacterMark.Skip : 0) | (isRepeated ? CharacterMark.Repeat : 0)
    for (const codePoint of codePointsOf(text)) {
      if (codePoint === lineFeed && this.codePoints.at(-1) === carriageReturn) continue
      this.codePoints.push(codePoint)
      this.marks.push(isLineBreak(codePoint) ? CharacterMark.HardBreak : mark)
      this.fontIndexes.push(fontIndex)
      this.widths.push(0)
      this.layoutWidths.push(0)
      this.glyphs.push(NoGrapheme)
    }
  }
}

const lineFeed = 10
const carriageReturn = 13

function fontOf(font: Readonly<CellFont> | undefined): ShownFont {
  return shownFont(font ?? DefaultStyles.font)
}
