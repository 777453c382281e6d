import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import { runSelectionCommand } from '../../common/drawing/control/commands/command-protocol'
import {
  addHyperlink,
  canAddHyperlink,
  getLinkedDrawing,
  modifyHyperlink,
} from '../../common/drawing/control/commands/hyperlink-commands'
import { runTextCommand } from '../../common/drawing/control/text/text-commands'
import { getEditedText } from '../../common/drawing/control/text/text-target'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { CHyperlinkContainer } from '../../word/text/containers/hyperlink-container'
import type { HyperlinkRequest, LinkTarget } from '../../word/document/fields/hyperlink-commands'
import { removeHyperlink } from '../../word/text/paragraph/hyperlink-range'
import { SlideAction } from '../model/slide-dfh'
import { PresentationEditor } from './presentation-editor'

/** A link as shown on screens. Links of drawings have neither `text` nor `link`. */
export interface ShownLink {
  /** Link in the edited text, to be handed back when it is changed or removed. */
  readonly link?: CHyperlinkContainer
  readonly address: string
  readonly tip: string
  readonly text?: string
}

/** Returns the link in the edited text that a command changes. */
function textLink(editor: PresentationEditor, { link }: Partial<HyperlinkRequest>): CHyperlinkContainer | undefined {
  return link instanceof CHyperlinkContainer ? link : editor.zyl_getLink()?.link
}

const queries = {
  /** Returns the link at the cursor, or that of the selected drawing, or undefined if there is none. */
  zyl_getLink(editor: PresentationEditor): ShownLink | undefined {
    const { drawings } = editor
    if (!drawings) return undefined
    if (getEditedText(drawings)) {
      const { link, text = '' } = editor.zyl_getSelectionFormat()?.link ?? {}
      if (!(link instanceof CHyperlinkContainer) || link.address === undefined) return undefined
      return { link, address: link.address, text, tip: link.tooltip ?? '' }
    }
    const link = getLinkedDrawing(drawings)?.props.nonVisual.cNvPr.hlinkClick
    return link && { address: link.id || link.action || '', tip: link.tooltip ?? '' }
  },

  /** Whether a link can be added to the text at the cursor or to the selected drawing. */
  zyl_canAddHyperlink(editor: PresentationEditor): boolean {
    return editor.drawings !== undefined && canAddHyperlink(editor.drawings)
  },
}

const commands = {
  /**
   * Turns the selection into a link, or inserts a new text with one. Returns false without an address, or if no link is
   * possible there.
   */
  zyl_addHyperlink(editor: PresentationEditor, { address, tooltip, text }: LinkTarget): boolean {
    if (!address || !editor.drawings || !canAddHyperlink(editor.drawings)) return false
    addHyperlink(editor.drawings, { value: address, tooltip, Text: text })
    return true
  },

  /**
   * Changes a link in the edited text, by default the one that `zyl_getLink` returns, or the link of the selected
   * drawing. Without `text`, the link keeps its text. Without `tooltip`, it loses its tooltip.
   */
  zyl_changeHyperlink(editor: PresentationEditor, request: Partial<HyperlinkRequest>): boolean {
    const link = textLink(editor, request)
    const { address = link?.address, tooltip, text } = request
    if (!address || !editor.drawings) return false
    modifyHyperlink(editor.drawings, { value: address, tooltip, Text: text }, link)
    return true
  },

  /** Removes a link, by default the one that `zyl_getLink` returns, and keeps its text or drawing. */
  zyl_removeHyperlink(editor: PresentationEditor, request: Pick<Partial<HyperlinkRequest>, 'link'> = {}): boolean {
    const { drawings } = editor
    if (!drawings) return false
    if (getEditedText(drawings)) {
      const link = textLink(editor, request)
      const paragraph = link?.paragraph
      return paragraph ? runTextCommand(drawings, () => void removeHyperlink(paragraph, link)) : false
    }
    const drawing = getLinkedDrawing(drawings)
    if (!drawing) return false
    const unlink = (): void => {
      const common = Object.assign(drawing.props.nonVisual.cNvPr.copy(), { hlinkClick: undefined })
      nonVisualFields.cNvPr.set(drawing, common)
    }
    return runSelectionCommand(drawings, unlink, { description: SlideAction.Links }) === true
  },
}

registerCommands(PresentationEditor, 'none', queries)
registerCommands(PresentationEditor, 'edit', commands)
declare module './presentation-editor' {
  interface PresentationEditor extends CommandMethods<typeof queries>, RestrictedCommandMethods<typeof commands> {}
}
