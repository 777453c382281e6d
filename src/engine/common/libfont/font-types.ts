/** Style of a font: 1 for bold, 2 for italic, or their sum. */
export const FontStyle = { Regular: 0, Bold: 1, Italic: 2, BoldItalic: 3 } as const
export type FontStyle = (typeof FontStyle)[keyof typeof FontStyle]

/** One of the four fonts in a run's properties, which are used for different kinds of characters. */
export const FontSlot = { None: 0, Latin: 1, EastAsia: 2, CS: 4, HAnsi: 8 } as const
export type FontSlot = (typeof FontSlot)[keyof typeof FontSlot]

/**
 * Loading status of a font file. It stays at `Loading` when the file is given up: after three failed attempts to fetch
 * it, or if an embedded file isn't a font.
 */
export const FontLoadStatus = { NotLoaded: -1, Loaded: 0, Loading: 2 } as const
export type FontLoadStatus = (typeof FontLoadStatus)[keyof typeof FontLoadStatus]

/** Font as drawing and measuring code requests it. */
export interface FontRecord {
  /** Family name as the document gives it. Another family may be used for it. */
  name: string
  /** Font size in points. */
  size: number
  bold: boolean
  italic: boolean
}

interface SlotFont {
  readonly Name?: string
}

/**
 * Properties that determine the fonts of a run. Run properties can be passed directly if their theme fonts have been
 * replaced with names. Fields ending in "CS" apply to complex scripts, the others to the remaining slots.
 */
export interface TextFonts {
  readonly RFonts?: {
    readonly Latin?: SlotFont | null
    readonly EastAsia?: SlotFont | null
    readonly HAnsi?: SlotFont | null
    readonly CS?: SlotFont | null
  }
  /** Font size in points. */
  readonly FontSize?: number
  /** Font size for complex scripts, in points. */
  readonly FontSizeCS?: number
  readonly Bold?: boolean
  readonly BoldCS?: boolean
  readonly Italic?: boolean
  readonly ItalicCS?: boolean
}

/** Order in which the characters of a text are read. */
export type TextDirection = 'ltr' | 'rtl'

/** Id of a shaped cluster of glyphs in one font face. `drawGrapheme` draws it. */
export type GraphemeId = number

export const NoGrapheme: GraphemeId = 0

/** Cluster of a shaped text, which is drawn and moved as a whole. */
export interface ShapedCluster {
  /** Glyphs of the cluster, or `NoGrapheme` if nothing is drawn. */
  readonly grapheme: GraphemeId
  /** Width in mm per point of font size, so that one shaping is valid for all sizes. */
  readonly advance: number
  /** Number of code points that the cluster covers, at least 1. */
  readonly codePoints: number
}

export interface ShapedText {
  /** Clusters from left to right as they are drawn, regardless of the direction. */
  readonly clusters: readonly ShapedCluster[]
  readonly direction: TextDirection
}

/** Known properties of a text that is shaped. Missing ones are determined from its characters. */
export interface ShapingOptions {
  /** ISO 15924 code, such as "Arab". */
  readonly script?: string
  readonly direction?: TextDirection
  /** BCP 47 tag, such as "zh-CN". */
  readonly language?: string
  /** OpenType feature tags that are switched on or off. */
  readonly features?: Readonly<Record<string, boolean>>
}

/** Area that a glyph covers, in mm from its pen position. y grows downwards, so the top of most glyphs is negative. */
export interface GlyphBox {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/**
 * Measures text in mm with the font that was set last. The results depend only on the font, never on the screen, its
 * resolution or the zoom, because line breaks depend on them.
 */
export interface TextMeasurer {
  setFont(font: Readonly<FontRecord>): void
  /** Sets the text properties from which `setFontSlot` takes its fonts. */
  setTextProps(props: TextFonts): void
  /** Sets the font of a slot, with its size multiplied by `scale`. */
  setFontSlot(slot: FontSlot, scale?: number): void
  /** Returns the distance from one baseline to the next. */
  getHeight(): number
  /** Returns the distance from the baseline up to the top of the line. */
  getAscent(): number
  /** Returns the distance from the baseline down to the bottom of the line, as a positive length. */
  getDescent(): number
  /** Returns the width of a character. If the font lacks it, the fallback font is measured. */
  measureCodePoint(codePoint: number): number
  /**
   * Returns the area that the glyph of a character covers, or undefined for a character without ink, such as a space.
   */
  getGlyphBox(codePoint: number): GlyphBox | undefined
  shape(codePoints: readonly number[], options?: ShapingOptions): ShapedText
}
