import { CParagraphDrawing } from '../../word/text/floating/paragraph-drawing'
import {
  compiledMarkProps,
  compiledProps,
  compiledRunProps,
  surroundingsOf,
} from '../../word/text/paragraph/compiled-props'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { onTextChanged } from '../../word/text/paragraph/text-listeners'
import { getBulletInfo } from '../../word/text/props/bullet-info'
import { allFonts } from '../../word/text/props/run-fonts'
import { CRunProps } from '../../word/text/props/run-props'
import { collectFontKeys, type FontKey } from '../../word/text/props/used-fonts'
import { platform } from '../base/platform'
import { loadFontList, loadFonts, noteTextChars, type UsedFont } from '../libfont/font-loader'

const paragraphsAtOnce = 50
/** In ms. */
const sliceLength = 10

/** Sees that the fonts are there which the texts of a document need. */
export class TextFonts {
  /** Formatting whose fonts were asked for, by what the theme calls its own. */
  private readonly known = new WeakMap<object, WeakSet<Readonly<CRunProps>>>()
  private readonly changed = new Set<CParagraph>()
  private readonly inDrawings = new Set<CParagraph>()
  private readonly stopListening: () => void
  private isStopped = false

  constructor() {
    this.stopListening = onTextChanged(paragraph => this.changed.add(paragraph))
  }

  /** To wait for the fonts of the paragraphs that are shown first. */
  load(paragraphs: readonly CParagraph[]): Promise<void> {
    return loadFonts(this.collect(paragraphs))
  }

  /** Goes through the others in slices, each behind a frame, which is painted first. */
  loadLater(paragraphs: readonly CParagraph[], first = 0): void {
    if (paragraphs.length > first) platform.requestFrame(() => setTimeout(() => this.loadSlice(paragraphs, first)))
  }

  private loadSlice(paragraphs: readonly CParagraph[], first: number): void {
    if (this.isStopped) return
    const end = platform.elapsed() + sliceLength
    const fonts: UsedFont[] = []
    let next = first
    for (; next < paragraphs.length && platform.elapsed() < end; next += paragraphsAtOnce) {
      fonts.push(...this.collect(paragraphs.slice(next, next + paragraphsAtOnce)))
    }
    loadFontList(fonts)
    this.loadLater(paragraphs, next)
  }

  /** Documents lay out their drawings with their lines, and know nothing of the texts in them. */
  markTextsInDrawings(): void {
    for (const paragraph of this.inDrawings) paragraph.onContentChanged()
  }

  /** Another document has taken the place of this one. */
  stop(): void {
    this.isStopped = true
    this.stopListening()
  }

  /** What was typed, pasted or formatted since the last call may need others. */
  loadNew(): void {
    if (this.changed.size === 0) return
    const fonts = this.collect([...this.changed])
    this.changed.clear()
    loadFontList(fonts)
  }

  /** Characters are noted too, so that fonts that have them come with the next ones. */
  private collect(paragraphs: readonly CParagraph[]): readonly UsedFont[] {
    const keys = new Map<string, FontKey>()
    const drawings: CParagraphDrawing[] = []
    for (const paragraph of paragraphs) {
      const { fontScheme } = surroundingsOf(paragraph).theme.props
      let known = this.known.get(fontScheme)
      if (!known) this.known.set(fontScheme, (known = new WeakSet()))
      const add = (props: Readonly<CRunProps>): void => {
        if (known.has(props)) return
        known.add(props)
        collectFontKeys(props, keys, fontScheme)
      }
      add(compiledMarkProps(paragraph))
      const { font: bulletFont } = getBulletInfo(compiledProps(paragraph).ParaPr)
      if (bulletFont !== undefined) collectFontKeys(new CRunProps({ RFonts: allFonts(bulletFont) }), keys, fontScheme)
      let text = ''
      for (const run of runsOf(paragraph)) {
        add(compiledRunProps(run))
        // Every font has the plain letters.
        for (const element of run.elements) {
          const { codePoint = 0 } = element
          if (codePoint > 0x7f) text += String.fromCodePoint(codePoint)
          else if (element instanceof CParagraphDrawing) drawings.push(element)
        }
      }
      if (text !== '') noteTextChars(text)
    }
    const inside = drawings.flatMap(drawing => drawing.getParagraphs())
    for (const paragraph of inside) this.inDrawings.add(paragraph)
    return [...keys.values(), ...(inside.length > 0 ? this.collect(inside) : [])]
  }
}
