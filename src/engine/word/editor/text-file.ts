/** Export of a document as plain text. */
import { c_oZylFileType } from '../../common/editor/document-io/file-types'
import { encodeText, UTF8_CODE_PAGE } from '../../common/editor/document-io/text-encodings'
import type { FileWriter } from '../../common/editor/document-io/document-codecs'
import type { CBlockContainer } from '../blocks/block-container'
import type { Document } from '../document/document'
import { outsidePreview } from '../document/review/review-display'
import { Table } from '../tables/table'
import { withoutRemoved } from '../tables/table-revisions'
import type { BlockElement } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { getMarkerText, getText, type ParagraphTextOptions } from '../text/paragraph/paragraph-text'
import { ReviewType } from '../text/props/review-info'
import type { WordEditor } from './word-editor'

const lineEnd = '\r\n'
const textOptions: ParagraphTextOptions = {
  paragraphSeparator: '',
  cellSeparator: '',
  rowSeparator: '',
  lineBreakText: lineEnd,
  tabText: '\t',
  includeNumbering: false,
  withNoteNumbers: true,
}

export function textFileWriter(editor: WordEditor): FileWriter {
  return {
    fileType: c_oZylFileType.TXT,
    mimeType: 'text/plain',
    write({ codePage = UTF8_CODE_PAGE }) {
      const { document } = editor
      return encodeText(
        outsidePreview(document, () => documentToText(document)),
        codePage,
      )
    },
  }
}

/**
 * Returns the text of a document: paragraphs with their list markers, table rows with tabs between the cells, and the
 * notes at the end.
 */
export function documentToText(document: Document): string {
  document.updateListNumbers()
  const { footnotes, endnotes } = document
  const texts: readonly CBlockContainer[] = [document, ...footnotes.notes, ...endnotes.notes]
  return texts
    .flatMap(linesOf)
    .map(line => `${line}${lineEnd}`)
    .join('')
}

function linesOf({ content }: Pick<CBlockContainer, 'content'>): readonly string[] {
  const lines: string[] = []
  // After a removed paragraph mark, the text of the next paragraph continues the line.
  let isContinued = false
  for (const element of content) {
    if (!isParagraph(element)) {
      lines.push(...linesOfElement(element))
      isContinued = false
      continue
    }
    const [marker, text] = [getMarkerText(element).trimEnd(), getText(element, textOptions)]
    const isMarkRemoved = element.reviewInfo?.Type === ReviewType.Removed
    if (isContinued) lines.push(`${lines.pop()}${text}`)
    else if (text !== '' || !isMarkRemoved) lines.push(marker === '' ? text : `${marker} ${text}`)
    isContinued = isMarkRemoved && (isContinued || text !== '')
  }
  return lines
}

function linesOfElement(element: BlockElement): readonly string[] {
  if (!(element instanceof Table)) return element.getContainers().flatMap(linesOf)
  // A table row is one line of the file, whatever its cells contain.
  const textOf = (cell: CBlockContainer): string =>
    linesOf(cell)
      .join(' ')
      .replace(/[\t\r\n]+/g, ' ')
  return withoutRemoved(element.rows).map(({ cells }) => cells.map(({ content }) => textOf(content)).join('\t'))
}
