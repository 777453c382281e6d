import { onFragmentInserted } from '../../word/blocks/fragment-insertion'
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
/** Duration of a slice of work, in ms. */
const sliceLength = 10

/** Loads the fonts that the texts of a document need. */
export class TextFonts {
  /** Text properties whose fonts were already requested, by the font scheme of their theme. */
  private readonly known = new WeakMap<object, WeakSet<Readonly<CRunProps>>>()
  private readonly changed = new Set<CParagraph>()
  private readonly inDrawings = new Set<CParagraph>()
  private readonly stopListening: readonly (() => void)[]
  private isStopped = false

  constructor() {
    const note = (paragraph: CParagraph): void => void this.changed.add(paragraph)
    this.stopListening = [onTextChanged(note), onFragmentInserted(fragment => fragment.getParagraphs().forEach(note))]
  }

  /** Loads the fonts of the paragraphs that are shown first. The caller can wait for them. */
  load(paragraphs: readonly CParagraph[]): Promise<void> {
    return loadFonts(this.collect(paragraphs))
  }

  /** Requests the fonts of the other paragraphs, in slices that each follow a painted frame. */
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

  /**
   * Marks the texts in drawings as changed. Documents lay out drawings together with their lines, and don't know the
   * texts in them.
   */
  markTextsInDrawings(): void {
    for (const paragraph of this.inDrawings) paragraph.onContentChanged()
  }

  /** Stops loading fonts. Must be called when the document has been replaced by another one. */
  stop(): void {
    this.isStopped = true
    for (const stopListening of this.stopListening) stopListening()
  }

  /** Requests the fonts of everything that was typed, pasted or formatted since the last call. */
  loadNew(): void {
    if (this.changed.size === 0) return
    const fonts = this.collect([...this.changed])
    this.changed.clear()
    loadFontList(fonts)
  }

  /**
   * Returns the fonts that the paragraphs use. Also notes their characters, so that other fonts that contain them are
   * loaded together with the returned ones.
   */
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
        // All fonts contain the ASCII characters.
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
