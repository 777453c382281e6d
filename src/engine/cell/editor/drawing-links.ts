/** Reads, adds and removes links in the texts of drawings, in the form that the screen for cell links uses. */
import { c_oZylError, type ErrorId } from '../../common/base/constants/error-ids'
import type { GraphicObjectsController } from '../../common/drawing/control/controller'
import {
  addHyperlink,
  getHyperlinkAtCursor,
  modifyHyperlink,
} from '../../common/drawing/control/commands/hyperlink-commands'
import { runTextCommand } from '../../common/drawing/control/text/text-commands'
import { getTextTargetContent } from '../../common/drawing/control/text/text-target'
import { getSelectedText } from '../../word/blocks/text-queries'
import { textOfItem } from '../../word/text/paragraph/paragraph-text'
import { removeHyperlink } from '../../word/text/paragraph/hyperlink-range'
import type { SheetHyperlink } from '../model/sheet-hyperlink'
import type { LinkDescription } from './commands/link-commands'

/** First character of a link to a place in the document. */
const placeSign = '#'

/** Returns the link at the text cursor, or undefined if there is none. */
export function drawingLink(controller: GraphicObjectsController): LinkDescription | undefined {
  const link = getHyperlinkAtCursor(controller)
  if (!link) return undefined
  const { address = '', tooltip: tip = '' } = link
  const text = textOfItem(link)
  if (!address.startsWith(placeSign)) return { address, text, tip }
  const target = address.slice(1)
  const end = target.lastIndexOf('!')
  const sheet = target
    .slice(0, Math.max(0, end))
    .replace(/^'(.*)'$/, '$1')
    .replaceAll("''", "'")
  return { sheet, range: target.slice(end + 1), text, tip }
}

export function selectedDrawingText(controller: GraphicObjectsController): string {
  const text = getTextTargetContent(controller)
  return (text && getSelectedText(text)) ?? ''
}

/**
 * Adds a link, or changes the one at the cursor. If `text` is the text of the link or the selected text, that text
 * stays. Without any text, the link shows its address.
 */
export function insertDrawingLink(
  controller: GraphicObjectsController,
  { hyperlink, location = '', tooltip }: Readonly<SheetHyperlink>,
  text: string,
): ErrorId {
  const value = hyperlink ?? placeSign + location
  const link = getHyperlinkAtCursor(controller)
  const shown = link ? textOfItem(link) : selectedDrawingText(controller)
  const Text = text === shown ? undefined : text
  if (link) modifyHyperlink(controller, { value, tooltip, Text }, link)
  else addHyperlink(controller, { value, tooltip, Text: Text ?? (shown === '' ? value : undefined) })
  return c_oZylError.ID.No
}

/** Removes the link at the cursor and keeps its text. */
export function removeDrawingLink(controller: GraphicObjectsController): void {
  const link = getHyperlinkAtCursor(controller)
  const paragraph = link?.paragraph
  if (paragraph) runTextCommand(controller, () => void removeHyperlink(paragraph, link))
}
