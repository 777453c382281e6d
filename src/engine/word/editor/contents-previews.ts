import { millimetresPerPixel } from '../../common/base/constants/units'
import { translate } from '../../common/base/translate'
import { registerCommands, type CommandMethods } from '../../common/editor/command-table'
import type { Document } from '../document/document'
import { createTextRun } from '../text/fields/field-result'
import { CParagraphProps } from '../text/props/paragraph-props'
import { CRunProps } from '../text/props/run-props'
import { CTabStop, TabKind, TabLeader } from '../text/props/tab-stops'
import { c_oZylTOCStylesType, contentsLook } from '../text/styles/contents-styles'
import { themeColorFill, WordThemeColor } from '../text/props/theme-color-fill'
import { drawTextPreview } from './text-preview'
import { WordEditor } from './word-editor'

const entryCount = 3
/** Height of an entry, in mm. */
const entryHeight = 7
/** Margin around the preview, in mm. */
const margin = 3

const linkLook = new CRunProps({ Underline: true, Unifill: themeColorFill(WordThemeColor.hyperlink) }).share()

/** Draws a few entries as they would appear in the document. The width is in layout pixels. */
function drawPreview(document: Document, isOfLinks: boolean, width: number): HTMLCanvasElement {
  const widthMm = width * millimetresPerPixel
  const size = { width, widthMm, heightMm: entryCount * entryHeight + 2 * margin, margin }
  const edge = new CTabStop({ Pos: widthMm - 2 * margin, Value: TabKind.Right, Leader: TabLeader.Dot })
  return drawTextPreview(document, size, container =>
    Array.from({ length: entryCount }, (_, level) => {
      const paragraph = container.createParagraph()
      const PStyle = document.styles.findIdByName(`toc ${level + 1}`)
      paragraph.pr = new CParagraphProps({ PStyle, Tabs: [edge] }).share()
      const heading = `${translate('Heading')} ${level + 1}`
      paragraph.fill([isOfLinks ? createTextRun(heading, linkLook) : createTextRun(`${heading}\t${level + 1}`)])
      return paragraph
    }),
  )
}

function drawEntry(document: Document, kind: c_oZylTOCStylesType, width: number): HTMLCanvasElement {
  const widthMm = width * millimetresPerPixel
  const size = { width, widthMm, heightMm: entryHeight, margin: 1 }
  const look = contentsLook(kind)
  return drawTextPreview(document, size, container => {
    const paragraph = container.createParagraph()
    paragraph.pr = new CParagraphProps({ Jc: look.paragraph.Jc }).share()
    paragraph.fill([createTextRun(`${translate('Heading')} 1`, look.text)])
    return [paragraph]
  })
}

const previewCommands = {
  /**
   * Draws the available entry styles into elements of the page. `ids` are the element ids, in the order of the styles.
   * The width is in layout pixels.
   */
  zyl_getStylesImagesTOC(editor: WordEditor, ids: readonly string[], width: number): void {
    for (const [index, kind] of Object.values(c_oZylTOCStylesType).entries()) {
      document.getElementById(ids[index] ?? '')?.replaceChildren(drawEntry(editor.document, kind, width))
    }
  },

  /**
   * Draws previews of tables of contents with page numbers and with blue links into the elements with these ids. The
   * width is in layout pixels.
   */
  zyl_getButtonsTOC(editor: WordEditor, withPageNumbers: string, withBlueLinks: string, width: number): void {
    for (const id of [withPageNumbers, withBlueLinks]) {
      document.getElementById(id)?.replaceChildren(drawPreview(editor.document, id === withBlueLinks, width))
    }
  },
}

registerCommands(WordEditor, 'none', previewCommands)
declare module './word-editor' {
  interface WordEditor extends CommandMethods<typeof previewCommands> {}
}
