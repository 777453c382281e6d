import { platform } from '../../common/base/platform'
import { loadFontList, noteTextChars, type UsedFont } from '../../common/libfont/font-loader'
import type { Document } from '../document/document'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { compiledMarkProps, compiledRunProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { onTextChanged } from '../text/paragraph/text-listeners'
import type { CRunProps } from '../text/props/run-props'
import { collectFontKeys, type FontKey } from '../text/props/used-fonts'

/** Enough for some pages. */
const firstParagraphs = 200
const paragraphsAtOnce = 50
/** In ms. */
const sliceLength = 10

/** Sees that the fonts are there which the texts of a document need. */
export class DocumentFonts {
  private readonly document: Document
  /** Formatting whose fonts were asked for. */
  private known = new WeakSet<Readonly<CRunProps>>()
  private readonly changed = new Set<CParagraph>()
  private readonly inDrawings = new Set<CParagraph>()
  private readonly stopListening: () => void
  private isStopped = false

  constructor(document: Document) {
    this.document = document
    this.stopListening = onTextChanged(paragraph => this.changed.add(paragraph))
  }

  /** Calls back when those of the first pages are there. The rest of the document is gone through in slices. */
  loadAll(onReady: () => void): void {
    this.known = new WeakSet()
    const { paragraphs, otherParagraphs } = this.document
    const later = [...paragraphs.slice(firstParagraphs), ...otherParagraphs]
    loadFontList(this.collect(paragraphs.slice(0, firstParagraphs)), onReady)
    if (later.length > 0) this.loadLater(later, 0)
  }

  private loadLater(paragraphs: readonly CParagraph[], first: number): void {
    platform.requestFrame(() => {
      if (this.isStopped) return
      const end = platform.elapsed() + sliceLength
      const fonts: UsedFont[] = []
      let next = first
      for (; next < paragraphs.length && platform.elapsed() < end; next += paragraphsAtOnce) {
        fonts.push(...this.collect(paragraphs.slice(next, next + paragraphsAtOnce)))
      }
      loadFontList(fonts)
      if (next < paragraphs.length) this.loadLater(paragraphs, next)
    })
  }

  /** The document lays out its drawings with their lines, and knows nothing of the texts in them. */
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
    const { fontScheme } = this.document.theme.props
    const add = (props: Readonly<CRunProps>): void => {
      if (this.known.has(props)) return
      this.known.add(props)
      collectFontKeys(props, keys, fontScheme)
    }
    for (const paragraph of paragraphs) {
      add(compiledMarkProps(paragraph))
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
