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
import { setControlText } from '../controls/control-value'
import { controlsAround } from '../controls/form-list'
import { CInlineContentControl } from '../controls/inline-control'
import { selectListItem, setControlDate } from '../controls/list-and-date'
import { setControlPicture } from '../controls/picture-form'
import { showPlaceholder } from '../controls/placeholder'
import { removeControl } from '../controls/unwrap-control'
import { ActionFlag, request, runAction } from '../document/actions'
import { continuePreviousList } from '../document/commands/continue-list'
import { type DateTimeRequest, insertDateTime } from '../document/commands/date-time'
import { applyFrameProps } from '../document/commands/frame-props'
import { blockControlsAround } from '../document/control-rights'
import { DocumentAction } from '../document/document-dfh'
import { textsWithDrawings } from '../document/document-texts'
import { moveCursorToPlace } from '../document/field-edits'
import { moveToAdjacentForm } from '../document/form-moves'
import { currentText } from '../document/position-types'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { CFramePr } from '../text/props/frame-props'
import { getContentPos } from '../text/cursor/paragraph-selection'
import { placeAt, type TextPlace } from '../text/cursor/text-walk'
import { WordEditor } from './word-editor'

function placeOfCursor({ document }: WordEditor): TextPlace | undefined {
  const paragraph = getCurrentParagraph(currentText(document))
  return paragraph && placeAt(paragraph, getContentPos(paragraph))
}

/** The innermost one, in the line or around paragraphs. */
function controlAtCursor(editor: WordEditor): CInlineContentControl | CBlockContentControl | undefined {
  const place = placeOfCursor(editor)
  const { paragraph } = place?.run ?? {}
  return controlsAround(place?.run)[0] ?? (paragraph && blockControlsAround(paragraph)[0])
}

/** The cursor comes into the control, so that its rules and those of the document hold for the step. */
function change(editor: WordEditor, id: string, step: (control: CInlineContentControl) => void): void {
  const { document } = editor
  const control = objectRegistry.get(id)
  if (!(control instanceof CInlineContentControl) || !control.paragraph) return
  const [first] = runsOf(control)
  if (!controlsAround(placeOfCursor(editor)?.run).includes(control) && first)
    moveCursorToPlace(document, { run: first, position: 0 })
  runAction(document, DocumentAction.FormValue, () => step(control))
}

function putPicture(editor: WordEditor, id: string, [picture]: readonly string[]): void {
  const size = picture === undefined ? undefined : imageLoader.getNaturalSize(picture)
  if (picture !== undefined && size) change(editor, id, control => setControlPicture(control, picture, size))
}

const values = {
  /** Shows what an item of a list stands for. */
  zyl_selectControlItem(editor: WordEditor, id: string, value: string): void {
    change(editor, id, control => selectListItem(control, value))
  },

  zyl_setControlText(editor: WordEditor, id: string, text: string): void {
    change(editor, id, control => setControlText(control, text))
  },

  /** `date` is a day such as "2026-12-24"; an empty one takes it away. */
  zyl_setControlDate(editor: WordEditor, id: string, date: string): void {
    change(editor, id, control => setControlDate(control, date))
  },

  /** Checks a box, or takes that back. */
  zyl_toggleControl(editor: WordEditor, id: string): void {
    change(editor, id, control => toggleCheckBox(control, textsWithDrawings(editor.document)))
  },

  /** The picture of an address, or else one from the device: then to be called inside the user's tap. */
  zyl_setControlPicture(editor: WordEditor, id: string, address?: string): Promise<void> {
    const take = (pictures: readonly string[]): void => putPicture(editor, id, pictures)
    return address === undefined ? bringPictures(editor, take) : bringPicturesFrom(editor, [address], take)
  },

  /** The control asks for another one. */
  zyl_removeControlPicture(editor: WordEditor, id: string): void {
    change(editor, id, showPlaceholder)
  },
}

const changes = {
  /** Where the cursor stands, or around the selected text. One that asks for an equation comes with the code for that. */
  zyl_addContentControl(editor: WordEditor, control: NewControl): Promise<void> | undefined {
    const add = (): void => {
      const { document } = editor
      const paragraph = getCurrentParagraph(currentText(document))
      if (paragraph) runAction(document, DocumentAction.Controls, () => addControlAtCursor(paragraph, control))
    }
    if (control.kind === 'equation') return loadEquations().then(add)
    add()
    return undefined
  },

  /** The date or the time, which stays or always shows the present. */
  zyl_addDateTime(editor: WordEditor, request: DateTimeRequest): void {
    insertDateTime(editor.document, request)
  },

  /** The numbers of the list at the cursor go on from the list before it. */
  zyl_continueList(editor: WordEditor): void {
    continuePreviousList(editor.document)
  },

  /** Of the frame at the cursor; undefined makes it ordinary text. */
  zyl_setFrameProps(editor: WordEditor, frame: Readonly<CFramePr> | undefined): void {
    applyFrameProps(editor.document, frame)
  },

  /** The form with the cursor gets a box of its own, which keeps its size, or stands in the line again. */
  async zyl_setFormFrame(editor: WordEditor, isFramed: boolean): Promise<void> {
    const { putFormIntoFrame, takeFormOutOfFrame } = await import('../controls/form-frame')
    const { document } = editor
    const place = placeOfCursor(editor)
    const [control] = controlsAround(place?.run)
    if (!place || !control) return
    runAction(document, DocumentAction.Controls, () => {
      const hasMoved = isFramed ? putFormIntoFrame(control) : takeFormOutOfFrame(control)
      if (hasMoved) moveCursorToPlace(document, place)
    })
  },

  /** The text of the innermost control with the cursor stays, and the control goes. */
  zyl_removeContentControl(editor: WordEditor): void {
    const control = controlAtCursor(editor)
    if (control) runAction(editor.document, DocumentAction.Controls, () => removeControl(control))
  },

  /** Of the innermost control with the cursor. Null takes a property away; what is missing stays. */
  zyl_setContentControlProps(editor: WordEditor, request: ControlPropsRequest): void {
    const control = controlAtCursor(editor)
    if (control) runAction(editor.document, DocumentAction.Controls, () => setControlProps(control, request))
  },
}

const questions = {
  /** The cursor goes to the next form with the same key as its own, or to the one before. */
  zyl_goToForm(editor: WordEditor, isForward: boolean): void {
    const form = controlsAround(placeOfCursor(editor)?.run).find(({ isForm }) => isForm)
    if (!form) return
    moveToAdjacentForm(editor.document, form, isForward)
    request(editor.document, ActionFlag.All)
  },

  /** Of the innermost control with the cursor. */
  zyl_getContentControlProps(editor: WordEditor): ControlProps | undefined {
    const control = controlAtCursor(editor)
    return control && getControlProps(control)
  },
}

registerCommands(WordEditor, 'none', questions)
registerCommands(WordEditor, 'fillForm', values)
registerCommands(WordEditor, 'edit', changes)
declare module './word-editor' {
  interface WordEditor
    extends
      CommandMethods<typeof questions>,
      RestrictedCommandMethods<typeof values>,
      RestrictedCommandMethods<typeof changes> {}
}
