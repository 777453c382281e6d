import { objectRegistry } from '../../common/base/object-registry'
import { loadEquations } from '../../common/binary/math/equation-forms'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { imageLoader } from '../../common/images/image-loader'
import { bringPictures, bringPicturesFrom } from '../../common/page/picture-upload'
import { addControlAtCursor, type NewControl } from '../controls/add-control'
import type { CBlockContentControl } from '../controls/block-control'
import { toggleCheckBox } from '../controls/check-box'
import {
  type ControlProps,
  type ControlPropsRequest,
  getControlProps,
  setControlProps,
} from '../controls/control-props'
import { isControlDeletable } from '../controls/control-locks'
import { setControlText } from '../controls/control-value'
import { controlsAround } from '../controls/form-list'
import { CInlineContentControl } from '../controls/inline-control'
import { selectListItem, showDate } from '../controls/list-and-date'
import { setControlPicture } from '../controls/picture-form'
import { showPlaceholder } from '../controls/placeholder'
import { removeControl, unwrapTemporary } from '../controls/unwrap-control'
import { ActionFlag, followControls, request, runAction } from '../document/actions'
import { acceptsInsertion, blockControlsAround } from '../document/control-rights'
import { DocumentAction } from '../document/document-dfh'
import { textsWithDrawings } from '../document/document-texts'
import { moveCursorToPlace } from '../document/field-edits'
import { moveToAdjacentForm } from '../document/form-moves'
import { currentText } from '../document/position-types'
import { selectedParagraph, selectWithinParagraph } from '../document/selected-paragraph'
import { makePlaceInTexts } from '../document/selected-texts'
import { cursorPlaceIn } from '../blocks/container-cursor'
import { runsOf } from '../text/paragraph/paragraph-content'
import { WordEditor } from './word-editor'

/** Returns the innermost control at the cursor, either inline or around paragraphs. */
function controlAtCursor(editor: WordEditor): CInlineContentControl | CBlockContentControl | undefined {
  const place = cursorPlaceIn(currentText(editor.document))
  const { paragraph } = place?.run ?? {}
  return controlsAround(place?.run)[0] ?? (paragraph && blockControlsAround(paragraph)[0])
}

/**
 * Changes an inline control in one undo step. The cursor is moved into the control first, so that its restrictions and
 * those of the document apply.
 */
function change(editor: WordEditor, id: string, step: (control: CInlineContentControl) => void): void {
  const { document } = editor
  const control = objectRegistry.get(id)
  if (!(control instanceof CInlineContentControl) || !control.paragraph) return
  const [first] = runsOf(control)
  if (!controlsAround(cursorPlaceIn(currentText(editor.document))?.run).includes(control) && first)
    moveCursorToPlace(document, { run: first, position: 0 })
  runAction(document, DocumentAction.FormValue, () => {
    step(control)
    // A temporary control that is bound to data can only change the data as long as the control is in the text.
    followControls(document)
    unwrapTemporary(control)
  })
}

function putPicture(editor: WordEditor, id: string, [picture]: readonly string[]): void {
  const size = picture === undefined ? undefined : imageLoader.getNaturalSize(picture)
  if (picture !== undefined && size) change(editor, id, control => setControlPicture(control, picture, size))
}

const values = {
  /** Selects an item of a list and shows its text. */
  zyl_selectControlItem(editor: WordEditor, id: string, value: string): void {
    change(editor, id, control => selectListItem(control, value))
  },

  zyl_setControlText(editor: WordEditor, id: string, text: string): void {
    change(editor, id, control => setControlText(control, text))
  },

  /** Sets a date such as "2026-12-24". An empty string removes the date. */
  zyl_setControlDate(editor: WordEditor, id: string, date: string): void {
    change(editor, id, control => showDate(control, date))
  },

  /** Checks or unchecks a check box. */
  zyl_toggleControl(editor: WordEditor, id: string): void {
    change(editor, id, control => toggleCheckBox(control, textsWithDrawings(editor.document)))
  },

  /**
   * Inserts the picture with this address. Without an address, the user chooses a picture from the device, so the call
   * must happen within the user's tap.
   */
  zyl_setControlPicture(editor: WordEditor, id: string, address?: string): Promise<void> {
    const receive = (pictures: readonly string[]): void => putPicture(editor, id, pictures)
    return address === undefined ? bringPictures(editor, receive) : bringPicturesFrom(editor, [address], receive)
  },

  /** Removes the picture and shows the placeholder instead. */
  zyl_removeControlPicture(editor: WordEditor, id: string): void {
    change(editor, id, showPlaceholder)
  },
}

const changes = {
  /**
   * Adds a control around the selected text or at the cursor. Returns a promise for equation controls, whose code is
   * loaded first.
   */
  zyl_addContentControl(editor: WordEditor, control: NewControl): Promise<void> | undefined {
    const add = (): void => {
      const { document } = editor
      // Plain controls surround the selection, and all others replace it.
      const replaces = control.kind !== 'plain' && selectedParagraph(document) !== undefined
      if (replaces && !acceptsInsertion(document)) return editor.refuse()
      runAction(document, DocumentAction.Controls, () => {
        if (replaces) makePlaceInTexts(document)
        const paragraph = selectWithinParagraph(document)
        if (paragraph) addControlAtCursor(paragraph, control)
      })
    }
    if (control.kind === 'equation') return loadEquations().then(add)
    add()
    return undefined
  },

  /** Puts the form at the cursor into a box with a fixed size, or makes the form inline again. */
  async zyl_setFormFrame(editor: WordEditor, isFramed: boolean): Promise<void> {
    const { putFormIntoFrame, takeFormOutOfFrame } = await import('../controls/form-frame')
    const { document } = editor
    const place = cursorPlaceIn(currentText(editor.document))
    const [control] = controlsAround(place?.run)
    if (!place || !control) return
    runAction(document, DocumentAction.Controls, () => {
      const hasMoved = isFramed ? putFormIntoFrame(control) : takeFormOutOfFrame(control)
      if (hasMoved) moveCursorToPlace(document, place)
    })
  },

  /** Removes the innermost control at the cursor and keeps its text, unless the control's lock forbids it. */
  zyl_removeContentControl(editor: WordEditor): void {
    const control = controlAtCursor(editor)
    if (control && isControlDeletable(control.settings))
      runAction(editor.document, DocumentAction.Controls, () => removeControl(control))
  },

  /**
   * Changes the properties of the innermost control at the cursor. Null removes a property, and missing properties stay
   * as they are.
   */
  zyl_setContentControlProps(editor: WordEditor, request: ControlPropsRequest): void {
    const control = controlAtCursor(editor)
    if (control) runAction(editor.document, DocumentAction.Controls, () => setControlProps(control, request))
  },
}

const unrestricted = {
  /** Moves the cursor to the next or previous form with the same key. */
  zyl_goToForm(editor: WordEditor, isForward: boolean): void {
    const form = controlsAround(cursorPlaceIn(currentText(editor.document))?.run).find(({ isForm }) => isForm)
    if (!form) return
    moveToAdjacentForm(editor.document, form, isForward)
    request(editor.document, ActionFlag.All)
  },

  /** Returns the properties of the innermost control at the cursor. */
  zyl_getContentControlProps(editor: WordEditor): ControlProps | undefined {
    const control = controlAtCursor(editor)
    return control && getControlProps(control)
  },
}

registerCommands(WordEditor, 'none', unrestricted)
registerCommands(WordEditor, 'fillForm', values)
registerCommands(WordEditor, 'edit', changes)
declare module './word-editor' {
  interface WordEditor
    extends
      CommandMethods<typeof unrestricted>,
      RestrictedCommandMethods<typeof values>,
      RestrictedCommandMethods<typeof changes> {}
}
