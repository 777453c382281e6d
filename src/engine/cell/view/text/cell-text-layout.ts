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

/** Position of lines in the available width: on the left or right of the screen, whatever the text's direction is. */
export type LineAlign = 'left' | 'center' | 'right' | 'justify'

export interface CellTextFlags {
  /** Whether lines wrap at the largest width. */
  readonly wraps?: boolean
  readonly align?: LineAlign
  /** Whether the letters are placed one below the other. */
  readonly isStacked?: boolean
  /** Direction of the text. If undefined, the first letter that has a direction decides. */
  readonly direction?: TextDirection | undefined
}

/** Size of a laid-out text. */
export interface TextMetrics {
  /** Width in pixels at the current zoom. */
  readonly width: number
  /** Height in pixels at zoom 1. */
  readonly height: number
  /** Distance from the top to the baseline of the last line, in pixels at zoom 1. */
  readonly baseline: number
}

const defaultFlags: CellTextFlags = {}

/** An area, such as a filter button, that lines of text avoid. */
export interface TextObstacle extends PixelArea {
  /** Smallest x at which a moved line can begin. If it has too little room, it extends underneath the obstacle. */
  readonly from?: number
  /** Largest x at which a moved line can end. If it has too little room, it extends underneath the obstacle. */
  readonly to?: number
}

/**
 * The text of one cell as characters with widths, glyphs and lines. Functions for measuring, breaking, drawing and the
 * caret are in the modules beside this one. Indexes count characters instead of UTF-16 units, and "\r\n" is one
 * character.
 */
export class CellTextLayout {
  context: DrawingContext
  flags: CellTextFlags = defaultFlags
  fragments: readonly TextRun[] = []

  // Lists with an entry for each character

  readonly codePoints: number[] = []
  /** Widths of the characters in pixels at the current zoom. */
  readonly widths: number[] = []
  /** Widths of the characters in pixels at zoom 1 and 96 pixels per inch, which decide where lines wrap. */
  readonly layoutWidths: number[] = []
  /** Glyphs of the characters. In a cluster of several characters, only one has the glyph. */
  readonly glyphs: GraphemeId[] = []
  readonly marks: number[] = []
  readonly fontIndexes: number[] = []

  /** Fonts of the fragments, or only the default font if there are no fragments. */
  fonts: readonly ShownFont[] = []
  /** Colours of the fragments' fonts, 0xRRGGBB. Undefined means the default colour. */
  colors: readonly (number | undefined)[] = []
  lines: readonly TextLine[] = []
  /** Rotation with which the text is drawn, in degrees clockwise. */
  angle = 0
  /** Area in pixels outside of which the text is cut off. For a rotated text, it is the area before the rotation. */
  clip: Readonly<PixelArea> | undefined
  /** An area of the canvas that lines avoid. Lines that would extend into it from its side are moved beside it. */
  obstacle: Readonly<TextObstacle> | undefined
  /** Colour of characters without a colour of their own, 0xRRGGBB. */
  defaultColor = 0
  /** Returns the theme, which the colours of fonts can refer to. */
  private readonly getTheme: () => ThemeColors | undefined

  constructor(context: DrawingContext, getTheme: () => ThemeColors | undefined = () => undefined) {
    this.context = context
    this.getTheme = getTheme
  }

  /**
   * Lays out a text and measures it. `maxWidth` is the width at which lines wrap, in pixels at zoom 1 and 96 pixels per
   * inch.
   */
  measureText(text: string | readonly TextRun[], flags = defaultFlags, maxWidth = Infinity): TextMetrics {
    this.setTextFragments(typeof text === 'string' ? [new TextRun(text)] : text, flags)
    return this.breakAt(maxWidth)
  }

  /**
   * Sets the text. The fonts of the fragments must be complete; a fragment without a font has the default one. `shape`
   * gives the characters their glyphs and widths.
   */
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

  /**
   * Divides the text into lines and measures it. If the flags say so, lines wrap at `maxWidth`, in pixels at zoom 1 and
   * 96 pixels per inch.
   */
  breakAt(maxWidth: number): TextMetrics {
    if (this.flags.isStacked) stackLetters(this)
    else if (this.flags.wraps) breakLines(this, maxWidth)
    const metrics = computeLines(this)
    return this.flags.wraps && Number.isFinite(maxWidth) ? this.keepWithin(maxWidth, metrics) : metrics
  }

  /**
   * Makes lines narrower that fit into `maxWidth`, in pixels at zoom 1 and 96 pixels per inch, but not at the current
   * zoom. Returns the new metrics.
   */
  keepWithin(maxWidth: number, metrics: TextMetrics): TextMetrics {
    const room = this.pixelsOf(maxWidth)
    keepInRoom(this, room)
    return { ...metrics, width: Math.min(metrics.width, Math.round(room)) }
  }

  /** Converts a width from pixels at zoom 1 and 96 pixels per inch to canvas pixels. */
  pixelsOf(width: number): number {
    const { resolutionX, zoom } = this.context
    return (width * resolutionX * zoom) / layoutResolution
  }

  /** Returns the sizes of a line in a font, in pixels at zoom 1. */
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
    for (const codePoint of codePointsOf(this.flags.isStacked ? withVerticalSigns(text) : text)) {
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

/** East Asian signs that have another form in vertical text, and these forms in the same order. */
const signs = '，、。（）｛｝〔〕【】《》〈〉「」『』［］ー'
const verticalForms = '︐︑︒︵︶︷︸︹︺︻︼︽︾︿﹀﹁﹂﹃﹄﹇﹈︱'
const anySign = new RegExp(`[${signs}]`, 'g')

const withVerticalSigns = (text: string): string =>
  text.replace(anySign, sign => verticalForms.charAt(signs.indexOf(sign)))

const lineFeed = 10
const carriageReturn = 13

function fontOf(font: Readonly<CellFont> | undefined): ShownFont {
  return shownFont(font ?? DefaultStyles.font)
}
