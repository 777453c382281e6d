/** Inserts copied content into a text document. It replaces the selection. */
import { history } from '../base/history/history'
import type { CBlockContainer } from '../../word/blocks/block-container'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { paragraphsOf, selectedDrawings, selectedRange } from '../../word/blocks/container-selection'
import { removeSelectedText } from '../../word/blocks/enter-and-delete'
import { insertAtCursor } from '../../word/blocks/fragment-insertion'
import { CSelectedFragment, TablePaste } from '../../word/blocks/selected-fragment'
import { runAction } from '../../word/document/actions'
import type { Document } from '../../word/document/document'
import { DocumentAction } from '../../word/document/document-dfh'
import { cellAround } from '../../word/document/formulas/table-references'
import { currentText } from '../../word/document/position-types'
import { fitsIntoEmptyCells } from '../../word/tables/replace-cells'
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { CParagraphDrawing } from '../../word/text/floating/paragraph-drawing'
import { RunElementKind } from '../../word/text/item-contract'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { elementsOf } from '../../word/text/paragraph/paragraph-content'
import { getDirectRunProps } from '../../word/text/paragraph/paragraph-run-props'
import { CRunProps } from '../../word/text/props/run-props'
import { trackChanges } from '../../word/text/props/track-changes-state'
import type { PastedText } from '../binary/word/paste-reader'
import { mergeFormatting } from './merged-look'
import { SpecialPasteOption } from './paste-options-manager'
import { copyForDocument } from './pasted-resources'
import { paragraphsFromText, typedTextOf, type PlainTextLook } from './plain-text'

const { SourceFormatting, KeepTextOnly, MergeFormatting, TableOptionDefault, TableOptionAlternative } =
  SpecialPasteOption

/** The ways in which content can be pasted, and the one that is used first. */
interface PasteOptions {
  readonly options: readonly [SpecialPasteOption, ...SpecialPasteOption[]]
  readonly chosen: SpecialPasteOption
}

/** Returns the paste options that the user can choose from, or undefined if the content consists only of drawings. */
export function pasteOptionsFor(document: Document, content: readonly BlockElement[]): PasteOptions | undefined {
  const paragraph = getCurrentParagraph(currentText(document))
  const [pasted, ...others] = content
  const isInCell = paragraph?.parent?.isLastCellOfRow() !== undefined
  // In a form or another part that is open to the user, the cells around it are protected.
  const isProtected = document.editor?.isLimitedToRanges === true
  if (isInCell && !isProtected && others.length === 0 && pasted instanceof Table) {
    // Cells that were cut can be pasted in place.
    const isOfCells = fitsIntoEmptyCells(cellAround(paragraph)!.table!, pasted)
    const chosen = isOfCells ? TableOptionAlternative : TableOptionDefault
    return { options: [TableOptionDefault, TableOptionAlternative, KeepTextOnly], chosen }
  }
  return isOnlyDrawings(content) ? undefined : { options: [SourceFormatting, KeepTextOnly], chosen: SourceFormatting }
}

/**
 * Pastes `pasted`, which can't be used again afterwards. While changes are tracked, all of it is new text. Otherwise it
 * keeps its own tracked changes. Returns the inserted content, or undefined if it isn't allowed at the cursor and
 * nothing has changed.
 */
export function pasteText(
  document: Document,
  pasted: PastedText,
  option: SpecialPasteOption = SourceFormatting,
): CSelectedFragment | undefined {
  const { content, isLastMarkCopied, isPlain } = pasted
  const plainText = (): string => {
    const text = typedTextOf(content)
    return isLastMarkCopied ? text : text.replace(/\r\n$/, '')
  }
  if (option === KeepTextOnly) return pastePlainText(document, plainText())
  const create = (look: PlainTextLook): CSelectedFragment => {
    const fragment = copyForDocument((!trackChanges.isOn && pasted.readWithChanges?.()) || pasted, document)
    if (option === MergeFormatting) mergeFormatting(fragment, look)
    else if (isPlain) mergeFormatting(fragment, { run: look.run }, true)
    else if (isPlain === false && look.run && fragment.getParagraphs().every(({ pr }) => pr.PStyle === undefined)) {
      const { RFonts, FontSize, FontSizeCS } = look.run
      mergeFormatting(fragment, { run: new CRunProps({ RFonts, FontSize, FontSizeCS }).share() }, true)
    }
    if (option === TableOptionAlternative) fragment.pasteOptions.Table = TablePaste.OverCells
    return fragment
  }
  // Plain text is the fallback where nothing else is allowed.
  return insert(document, isLastMarkCopied, [create, look => fragmentOfText(plainText(), look)], text =>
    makePlaceBeside(text, content),
  )
}

/** Pastes text with the formatting of the text at the cursor. Returns undefined if no text is allowed there. */
export function pastePlainText(document: Document, text: string): CSelectedFragment | undefined {
  return insert(document, text.endsWith('\n'), [look => fragmentOfText(text, look)])
}

/**
 * Replaces the selection with the first of `forms` that is allowed at the cursor, and returns it. Returns undefined,
 * without a change, if none is allowed. `makePlace` is called before the selection is removed. `endsParagraph`: whether
 * the last pasted paragraph has its own paragraph mark, which replaces a selected one.
 */
function insert(
  document: Document,
  endsParagraph: boolean,
  forms: readonly ((look: PlainTextLook) => CSelectedFragment)[],
  makePlace?: (text: CBlockContainer) => void,
): CSelectedFragment | undefined {
  let inserted: CSelectedFragment | undefined
  runAction(document, DocumentAction.Paste, () => {
    const container = currentText(document)
    makePlace?.(container)
    removeSelectedText(container, { keepsLastMark: !endsParagraph || !endsBeforeParagraph(container) })
    const paragraph = getCurrentParagraph(container)
    const look = {
      paragraph: paragraph && Object.assign(paragraph.pr.copy(), { NumPr: undefined }).share(),
      run: paragraph && getDirectRunProps(paragraph).share(),
    }
    for (const create of forms) {
      const fragment = create(look)
      if (!insertAtCursor(fragment, container)) continue
      inserted = fragment
      return
    }
    // Restores the removed selection.
    history.removeLastPoint()
  })
  return inserted
}

/**
 * Moves the cursor out of a selected drawing if only drawings are pasted, so that they are inserted next to it.
 * Pictures can still be pasted into the text of a shape.
 */
function makePlaceBeside(text: CBlockContainer, content: readonly BlockElement[]): void {
  const drawings = selectedDrawings(text)
  if (!drawings || !isOnlyDrawings(content)) return
  const pasted = paragraphsOf({ content })
    .flatMap(elementsOf)
    .filter(element => element instanceof CParagraphDrawing)
  if (drawings.isEditingText() && pasted.some(({ graphic }) => graphic?.getParagraphs)) drawings.leave()
  else drawings.makePlaceAround()
}

/**
 * Whether the last selected paragraph is followed by another paragraph. Before a table, its paragraph mark has to stay,
 * because the pasted text needs a paragraph.
 */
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

/** Whether the content consists of drawings outside of tables, without any other text. */
export function isOnlyDrawings(content: readonly BlockElement[]): boolean {
  if (!content.every(isParagraph)) return false
  const kinds = new Set(
    paragraphsOf({ content })
      .flatMap(elementsOf)
      .map(({ kind }) => kind),
  )
  kinds.delete(RunElementKind.ParagraphEnd)
  return kinds.size === 1 && kinds.has(RunElementKind.Drawing)
}
