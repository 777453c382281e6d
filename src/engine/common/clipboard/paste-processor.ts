/** Puts what was copied into a text document, in the place of the selection. */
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
import { currentText } from '../../word/document/position-types'
import { Table } from '../../word/tables/table'
import type { BlockElement } from '../../word/text/block-element'
import { CParagraphDrawing } from '../../word/text/floating/paragraph-drawing'
import { RunElementKind } from '../../word/text/item-contract'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { elementsOf, runsOf } from '../../word/text/paragraph/paragraph-content'
import { getContentPos } from '../../word/text/cursor/paragraph-selection'
import { placeAt } from '../../word/text/cursor/text-walk'
import { turnForText } from '../../word/text/typing/typed-direction'
import type { PastedText } from '../binary/word/paste-reader'
import { SpecialPasteOption } from './paste-options-manager'
import { takeOver } from './pasted-resources'
import { paragraphsFromText, typedTextOf, type PlainTextLook } from './plain-text'

const { SourceFormatting, KeepTextOnly, MergeFormatting, TableOptionDefault, TableOptionAlternative } =
  SpecialPasteOption

/** What the user can choose from; undefined for drawings alone. */
export function pasteOptionsFor(
  document: Document,
  content: readonly BlockElement[],
): readonly [SpecialPasteOption, ...SpecialPasteOption[]] | undefined {
  const isInCell = getCurrentParagraph(currentText(document))?.parent?.isLastCellOfRow() !== undefined
  if (isInCell && content.length === 1 && content[0] instanceof Table) {
    return [TableOptionDefault, TableOptionAlternative, KeepTextOnly]
  }
  return isOnlyDrawings(content) ? undefined : [SourceFormatting, KeepTextOnly]
}

/** Uses up the text. Answers what has come in; undefined when it can't stand at the cursor, and nothing has changed. */
export function pasteText(
  document: Document,
  pasted: PastedText,
  option: SpecialPasteOption = SourceFormatting,
): CSelectedFragment | undefined {
  const { content, isLastMarkCopied, isPlain } = pasted
  const wholeText = typedTextOf(content)
  const text = isLastMarkCopied ? wholeText : wholeText.replace(/\r\n$/, '')
  if (option === KeepTextOnly) return pastePlainText(document, text)
  const create = (look: PlainTextLook): CSelectedFragment => {
    const fragment = takeOver(pasted, document)
    if (option === MergeFormatting) mergeFormatting(fragment, look)
    else if (isPlain) mergeFormatting(fragment, { run: look.run })
    if (option === TableOptionAlternative) fragment.pasteOptions.Table = TablePaste.OverCells
    return fragment
  }
  // In some places only text can stand.
  return insert(document, isLastMarkCopied, [create, look => fragmentOfText(text, look)], text =>
    makePlaceBeside(text, content),
  )
}

/** With the look of the text at the cursor. */
export function pastePlainText(document: Document, text: string): CSelectedFragment | undefined {
  return insert(document, text.endsWith('\n'), [
    look => {
      const paragraph = getCurrentParagraph(currentText(document))
      if (paragraph) turnForText(paragraph, text.split('\n', 1)[0] ?? '')
      return fragmentOfText(text, look)
    },
  ])
}

/**
 * The first of the forms that can stand at the cursor comes in. `endsParagraph`: the last paragraph brings its mark, for which a
 * selected one goes. `makePlace` comes first.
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
    const place = paragraph && placeAt(paragraph, getContentPos(paragraph))
    const look = {
      paragraph: paragraph && Object.assign(paragraph.pr.copy(), { NumPr: undefined }).share(),
      run: place?.run.pr,
    }
    for (const create of forms) {
      const fragment = create(look)
      if (!insertAtCursor(fragment, container)) continue
      inserted = fragment
      return
    }
    // What was selected comes back.
    history.removeLastPoint()
  })
  return inserted
}

/** Drawings alone come beside a selected one, not into its text. Only pictures come to the cursor there. */
function makePlaceBeside(text: CBlockContainer, content: readonly BlockElement[]): void {
  const drawings = selectedDrawings(text)
  if (!drawings || !isOnlyDrawings(content)) return
  const pasted = paragraphsOf({ content })
    .flatMap(elementsOf)
    .filter(element => element instanceof CParagraphDrawing)
  if (drawings.isEditingText() && pasted.some(({ graphic }) => graphic?.getParagraphs)) drawings.leave()
  else drawings.makePlaceAround()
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

/** Pasted text looks like what stands around it, but keeps what the text there says nothing about. Nobody knows the text yet. */
function mergeFormatting(fragment: CSelectedFragment, { paragraph: around, run: ofText }: PlainTextLook): void {
  for (const paragraph of fragment.getParagraphs()) {
    if (around) paragraph.pr = paragraph.pr.copy().merge(around).share()
    if (!ofText) continue
    for (const run of runsOf(paragraph)) run.pr = run.pr.copy().merge(ofText).share()
    paragraph.markPr = paragraph.markPr.copy().merge(ofText).share()
  }
}

/** Without other text, and not in a table. */
export function isOnlyDrawings(content: readonly BlockElement[]): boolean {
  const kinds = new Set(
    paragraphsOf({ content })
      .flatMap(elementsOf)
      .map(({ kind }) => kind),
  )
  kinds.delete(RunElementKind.ParagraphEnd)
  return content.every(isParagraph) && kinds.size === 1 && kinds.has(RunElementKind.Drawing)
}
