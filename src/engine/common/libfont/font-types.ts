/** Bold is the bit 1, italic the bit 2. */
export const FontStyle = { Regular: 0, Bold: 1, Italic: 2, BoldItalic: 3 } as const
export type FontStyle = (typeof FontStyle)[keyof typeof FontStyle]

/** Which of the four fonts of a run's properties a character is written in. */
export const FontSlot = { None: 0, Latin: 1, EastAsia: 2, CS: 4, HAnsi: 8 } as const
export type FontSlot = (typeof FontSlot)[keyof typeof FontSlot]

/** Where a font file is. A file that could not be fetched three times stays at `Loading`. */
export const FontLoadStatus = { NotLoaded: -1, Loaded: 0, Loading: 2 } as const
export type FontLoadStatus = (typeof FontLoadStatus)[keyof typeof FontLoadStatus]

/** A font as drawing and measuring code asks for it. */
export interface FontRecord {
  /** The family's name as the document gives it; the fonts decide which family serves it. */
  name: string
  /** In points. */
  size: number
  bold: boolean
  italic: boolean
}

interface SlotFont {
  readonly Name?: string
}

/** What decides the fonts of a run. Run properties are given as they are, when their theme fonts have become names. */
export interface TextFonts {
  readonly RFonts?: {
    readonly Latin?: SlotFont | null
    readonly EastAsia?: SlotFont | null
    readonly HAnsi?: SlotFont | null
    readonly CS?: SlotFont | null
  }
  /** In points. The fields that end in CS hold for complex scripts, the others for the remaining slots. */
  readonly FontSize?: number
  readonly FontSizeCS?: number
  readonly Bold?: boolean
  readonly BoldCS?: boolean
  readonly Italic?: boolean
  readonly ItalicCS?: boolean
}

/** The order in which a run's characters are read. */
export type TextDirection = 'ltr' | 'rtl'

/** Names one shaped cluster of glyphs in one font face; the fonts keep what it stands for. */
export type GraphemeId = number

export const NoGrapheme: GraphemeId = 0

/** One cluster of a shaped text: what is drawn, and moves, as a whole. */
export interface ShapedCluster {
  /** `NoGrapheme` when nothing is drawn. */
  readonly grapheme: GraphemeId
  /** In millimetres for each point of font size, so that one shaping serves all sizes. */
  readonly advance: number
  /** How many of the given code points it covers; at least 1. */
  readonly codePoints: number
}

export interface ShapedText {
  /** From left to right as they are drawn, whatever the direction. */
  readonly clusters: readonly ShapedCluster[]
  readonly direction: TextDirection
}

/** What may be said about a text before it is shaped; what is missing is taken from its characters. */
export interface ShapingOptions {
  /** An ISO 15924 code such as "Arab". */
  readonly script?: string
  readonly direction?: TextDirection
  /** A BCP 47 tag such as "zh-CN". */
  readonly language?: string
  /** OpenType feature tags that are switched on or off. */
  readonly features?: Readonly<Record<string, boolean>>
}

/** What a glyph covers, in millimetres from its pen point; y grows downwards, so the top of most glyphs is negative. */
export interface GlyphBox {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/**
 * Measures text in millimetres with the font that was set last. The answers depend on the font alone, never on a
 * screen, its resolution or the zoom: line breaks rely on it.
 */
export interface TextMeasurer {
  setFont(font: Readonly<FontRecord>): void
  /** `setFontSlot` takes its fonts from here. */
  setTextProps(props: TextFonts): void
  /** Multiplies the size by `scale`. */
  setFontSlot(slot: FontSlot, scale?: number): void
  /** The distance from one baseline to the next. */
  getHeight(): number
  /** From the baseline up to the top of the line. */
  getAscent(): number
  /** From the baseline down to the bottom of the line, as a positive length. */
  getDescent(): number
  /** The advance of one character; a character that the font lacks is measured in the font that stands in for it. */
  measureCodePoint(codePoint: number): number
  /** Undefined for a character without ink, such as a space. */
  getGlyphBox(codePoint: number): GlyphBox | undefined
  shape(codePoints: readonly number[], options?: ShapingOptions): ShapedText
}
