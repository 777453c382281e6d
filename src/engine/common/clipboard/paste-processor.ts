/** Puts what was copied into a text document, in the place of the selection. */
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { paragraphsOf, selectedRange } from '../../word/blocks/container-selection'
import { removeSelectedText } from '../../word/blocks/enter-and-delete'
import { insertFragment } from '../../word/blocks/fragment-insertion'
import { CSelectedFragment, TablePaste } from '../../word/blocks/selected-fragment'
import { runAction } from '../../word/document/actions'
import type { Document } from '../../word/document/document'
import { DocumentAction } from '../../word/document/document-dfh'
import { currentText } from '../../word/document/position-types'
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { RunElementKind } from '../../word/text/item-contract'
import { CParagraphNearPos } from '../../word/text/paragraph/content-pos'
import { runsOf } from '../../word/text/paragraph/paragraph-content'
import { getContentPos } from '../../word/text/paragraph/paragraph-selection'
import { getMarkerText, getText } from '../../word/text/paragraph/paragraph-text'
import { placeAt } from '../../word/text/paragraph/text-walk'
import type { PastedText } from '../binary/word/paste-reader'
import { mergeFormatting } from './applied-options'
import { SpecialPasteOption } from './paste-options-manager'
import { takeOver } from './pasted-resources'
import { paragraphsFromText, type PlainTextLook } from './plain-text-paste'

const { SourceFormatting, KeepTextOnly, MergeFormatting, TableOptionDefault, TableOptionAlternative } =
  SpecialPasteOption

export class CommonPasteProcessor {
  /** What the last paste has brought. */
  pasted: CSelectedFragment | undefined = undefined
  private readonly document: Document

  constructor(document: Document) {
    this.document = document
  }

  /** False when it can't stand at the cursor: then nothing has changed. */
  pasteText(pasted: PastedText, option: SpecialPasteOption = SourceFormatting): boolean {
    const wholeText = plainTextOf(pasted.content, { isForPaste: true })
    const text = pasted.isLastMarkCopied ? wholeText : wholeText.replace(/\r\n$/, '')
    if (option === KeepTextOnly) return this.pastePlainText(text)
    return this.insert(
      pasted.isLastMarkCopied,
      look => {
        const fragment = takeOver(pasted, this.document)
        if (option === MergeFormatting) mergeFormatting(fragment, look)
        else if (pasted.isPlain) mergeFormatting(fragment, { run: look.run })
        if (option === TableOptionAlternative) fragment.pasteOptions.Table = TablePaste.OverCells
        return fragment
      },
      plainTextOf(pasted.content, { isForPaste: true }),
    )
  }

  pastePlainText(text: string): boolean {
    return this.insert(text.endsWith('\n'), look => fragmentOfText(text, look))
  }

  /** What the user can choose after the paste; empty for drawings alone. */
  optionsFor({ content }: PastedText): readonly SpecialPasteOption[] {
    const isInCell = getCurrentParagraph(currentText(this.document))?.parent?.isLastCellOfRow() !== undefined
    if (isInCell && content.length === 1 && content[0] instanceof Table) {
      return [TableOptionDefault, TableOptionAlternative, KeepTextOnly]
    }
    return isOnlyDrawings(content) ? [] : [SourceFormatting, KeepTextOnly]
  }

  /**
   * `endsParagraph`: the last paragraph brings its mark, for which a selected one goes. Where only text can stand, `text` takes the
   * place of what is more.
   */
  private insert(endsParagraph: boolean, create: (look: PlainTextLook) => CSelectedFragment, text?: string): boolean {
    const { document } = this
    let isInserted = false
    runAction(document, DocumentAction.Paste, () => {
      const container = currentText(document)
      removeSelectedText(container, { keepsLastMark: !endsParagraph || !endsBeforeParagraph(container) })
      const paragraph = getCurrentParagraph(container)
      const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
      if (!paragraph || !place) return
      const props = paragraph.pr.copy()
      props.NumPr = undefined
      const look = { paragraph: props.share(), run: place.run.pr }
      const anchor = new CParagraphNearPos(place.run, place.position)
      try {
        this.pasted = create(look)
        isInserted = insertFragment(this.pasted, anchor, false)
        if (!isInserted && text !== undefined) isInserted = insertFragment(fragmentOfText(text, look), anchor, false)
      } finally {
        anchor.release()
      }
    })
    return isInserted
  }
}

/** In front of a table, the last selected mark holds the place where the text goes. */
function endsBeforeParagraph(container: CBlockContainer): boolean {
  const end = container.content[selectedRange(container)[1]]
  return isParagraph(end) && isParagraph(end.next)
}

function fragmentOfText(text: string, look: PlainTextLook): CSelectedFragment {
  const fragment = new CSelectedFragment()
  const paragraphs = paragraphsFromText(text, look)
  const isLastWhole = text.endsWith('\n')
  paragraphs.forEach((paragraph, i) => fragment.add(paragraph, isLastWhole || i < paragraphs.length - 1))
  fragment.linkElements()
  return fragment
}

/**
 * A line for each paragraph and each row of a table, with tabs between its cells. For a paste, the markers of lists are typed, and
 * line breaks stay what they are.
 */
export function plainTextOf(content: readonly BlockElement[], { isForPaste = false } = {}): string {
  const options = { tabText: '\t', lineBreakText: isForPaste ? '\v' : '\r\n', includeNumbering: false }
  return paragraphsOf({ content })
    .map(paragraph => {
      const marker = isForPaste ? getMarkerText(paragraph) : ''
      return (marker && `${marker}\t`) + getText(paragraph, options)
    })
    .join('')
}

export function isOnlyDrawings(content: readonly BlockElement[]): boolean {
  const paragraphs = paragraphsOf({ content })
  const kinds = paragraphs.flatMap(paragraph =>
    Array.from(runsOf(paragraph)).flatMap(run => run.elements.map(({ kind }) => kind)),
  )
  const meant = kinds.filter(kind => kind !== RunElementKind.ParagraphEnd)
  return (
    paragraphs.length === content.length && meant.length > 0 && meant.every(kind => kind === RunElementKind.Drawing)
  )
}
