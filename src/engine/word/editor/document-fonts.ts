import { noteTextChars, type UsedFont } from '../../common/libfont/font-loader'
import type { Document } from '../document/document'
import { compiledMarkProps, compiledRunProps } from '../text/paragraph/compiled-props'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { CRunProps } from '../text/props/run-props'
import { collectFontKeys, type FontKey } from '../text/props/used-fonts'

/** The fonts that the texts of a document need. Their characters are noted, so that fonts that have them come too. */
export function fontsOfDocument(document: Document): readonly UsedFont[] {
  const keys = new Map<string, FontKey>()
  const seen = new Set<Readonly<CRunProps>>()
  const { fontScheme } = document.theme.props
  const add = (props: Readonly<CRunProps>): void => {
    if (seen.has(props)) return
    seen.add(props)
    collectFontKeys(props, keys, fontScheme)
  }
  for (const paragraph of [...document.paragraphs, ...document.otherParagraphs]) {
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
