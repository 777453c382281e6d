import { loadFontList, noteTextChars, type UsedFont } from '../../common/libfont/font-loader'
import type { Document } from '../document/document'
import { compiledMarkProps, compiledRunProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { onTextChanged } from '../text/paragraph/text-listeners'
import type { CRunProps } from '../text/props/run-props'
import { collectFontKeys, type FontKey } from '../text/props/used-fonts'

/** Sees that the fonts are there which the texts of a document need. */
export class DocumentFonts {
  private readonly document: Document
  /** Formatting whose fonts were asked for. */
  private known = new WeakSet<Readonly<CRunProps>>()
  private readonly changed = new Set<CParagraph>()
  /** Another document has taken the place of this one. */
  readonly stop: () => void

  constructor(document: Document) {
    this.document = document
    this.stop = onTextChanged(paragraph => this.changed.add(paragraph))
  }

  /** Calls back when those of the whole document are there. */
  loadAll(onReady: () => void): void {
    this.known = new WeakSet()
    const { paragraphs, otherParagraphs } = this.document
    loadFontList(this.collect([...paragraphs, ...otherParagraphs]), onReady)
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
        for (const { codePoint } of run.elements) if (codePoint !== undefined) text += String.fromCodePoint(codePoint)
      }
      noteTextChars(text)
    }
    return [...keys.values()]
  }
}
