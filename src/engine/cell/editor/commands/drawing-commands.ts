/** Commands for shapes, pictures and groups on sheets. */
import { applyDrawingProps } from '../../../common/drawing/control/commands/apply-properties'
import {
  alignSelection,
  distributeSelection,
  type AlignmentSide,
} from '../../../common/drawing/control/commands/arranging'
import { describeSelection, type DescribedDrawings } from '../../../common/drawing/control/commands/describe-selection'
import { groupSelection, ungroupSelection } from '../../../common/drawing/control/commands/group-commands'
import { canAddHyperlink } from '../../../common/drawing/control/commands/hyperlink-commands'
import { type PluginCommands, registerPluginCommands } from '../../../common/editor/plugin-commands'
import type { zyl_CImgProperty, zyl_CShapeProperty } from '../../../common/drawing/control/commands/interface-records'
import { editPoints } from '../../../common/drawing/control/gestures/point-editing'
import { removeSelectedDrawings } from '../../../common/drawing/control/commands/remove-drawings'
import { startTextEditOfSelection } from '../../../common/drawing/control/text/text-editing'
import { syncTextCursor } from '../../../common/drawing/control/text/text-target'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { registerChartCode } from '../../../common/editor/chart-code'
import { type InkCommands, registerInkCommands } from '../../../common/editor/ink-commands'
import { type MergeCommands, registerMergeCommands } from '../../../common/editor/merge-commands'
import { withFillPicture } from '../../../common/page/fill-picture'
import { bringPictures, bringPicturesFrom } from '../../../common/page/picture-upload'
import { closeCellEditor } from '../../view/book/cell-editing'
import '../../view/drawings/sparkline-layer'
import '../../view/drawings/drawing-layer'
import { addShapeByPreset, insertPictures } from '../../view/drawings/insert-drawings'
import { applyPictureProps, fillWithPicture } from '../../view/drawings/picture-properties'
import { drawingObjectsOf, type SheetDrawingObjects } from '../../view/drawings/sheet-drawing-objects'
import { SpreadsheetEditor } from '../spreadsheet-editor'

/** Returns the drawings of the active sheet, or undefined if no workbook is open yet. */
export function drawingsOf({ view }: SpreadsheetEditor): SheetDrawingObjects | undefined {
  return view && drawingObjectsOf(view)
}

/**
 * Writes pending input to its cell and then returns the drawings. Returns undefined if the cell doesn't accept the
 * input.
 */
export function drawingsAfterInput(editor: SpreadsheetEditor): SheetDrawingObjects | undefined {
  return editor.view && closeCellEditor(editor.view) ? drawingsOf(editor) : undefined
}

const queries = {
  /** Returns the common properties of the selected drawings, or undefined if none is selected. */
  zyl_getSelectedDrawings(editor: SpreadsheetEditor): DescribedDrawings | undefined {
    const objects = drawingsOf(editor)
    return objects && describeSelection(objects.controller)
  },

  /** Whether the selected text of a drawing can become a link. */
  zyl_canAddShapeHyperlink(editor: SpreadsheetEditor): boolean {
    const objects = drawingsOf(editor)
    return objects !== undefined && canAddHyperlink(objects.controller)
  },
}

const commands = {
  /** Inserts a diagram into the middle of the visible area. `id` is the position of its layout in the gallery. */
  async zyl_addSmartArt(editor: SpreadsheetEditor, id: number): Promise<void> {
    const { insertSmartArt } = await import('../../view/drawings/insert-smart-art')
    const objects = drawingsAfterInput(editor)
    if (objects) insertSmartArt(objects, id)
  },

  /** Adds a shape at the active cell. `preset` is its name in the gallery. */
  zyl_addShapeOnSheet(editor: SpreadsheetEditor, preset: string): void {
    const objects = drawingsAfterInput(editor)
    if (objects) addShapeByPreset(objects, preset)
  },

  /** Inserts pictures that the user chooses on the device. Must be called during the user's tap. */
  zyl_addImage(editor: SpreadsheetEditor): Promise<void> {
    const objects = drawingsAfterInput(editor)
    if (!objects) return Promise.resolve()
    return bringPictures(editor, ids => insertPictures(objects, ids), { severalFiles: true })
  },

  zyl_addImageDrawingObject(editor: SpreadsheetEditor, addresses: readonly string[]): Promise<void> {
    const objects = drawingsAfterInput(editor)
    return objects ? bringPicturesFrom(editor, addresses, ids => insertPictures(objects, ids)) : Promise.resolve()
  },

  /**
   * Replaces the selected pictures with the one at `address`. Without an address, the user chooses it on the device, so
   * this must be called during the user's tap.
   */
  zyl_replaceImage(editor: SpreadsheetEditor, address?: string): Promise<void> {
    const objects = drawingsOf(editor)
    if (!objects) return Promise.resolve()
    const replace = ([picture]: readonly string[]): void => fillWithPicture(objects, picture)
    return address === undefined ? bringPictures(editor, replace) : bringPicturesFrom(editor, [address], replace)
  },

  /** Changes the selected drawings. Fields of `props` that are undefined are left as they are. */
  zyl_setGraphicObjectProps(editor: SpreadsheetEditor, props: zyl_CImgProperty | zyl_CShapeProperty): void {
    const objects = drawingsOf(editor)
    if (!objects) return
    withFillPicture(editor, props, picture => {
      if (picture === undefined) applyPictureProps(objects, props)
      else applyDrawingProps(objects.controller, props, picture)
    })
  },

  zyl_removeSelectedDrawings(editor: SpreadsheetEditor): void {
    const objects = drawingsOf(editor)
    if (objects) removeSelectedDrawings(objects.controller)
  },

  zyl_groupDrawings(editor: SpreadsheetEditor): void {
    const objects = drawingsOf(editor)
    if (objects) groupSelection(objects.controller)
  },

  zyl_ungroupDrawings(editor: SpreadsheetEditor): void {
    const objects = drawingsOf(editor)
    if (objects) ungroupSelection(objects.controller)
  },

  /** Aligns several selected drawings with an edge or the centre of the box around all of them. */
  zyl_alignDrawings(editor: SpreadsheetEditor, side: AlignmentSide): void {
    const objects = drawingsOf(editor)
    if (objects) alignSelection(objects.controller, side)
  },

  /** Distributes the selected drawings evenly between the two outer ones. */
  zyl_distributeDrawings(editor: SpreadsheetEditor, axis: 'x' | 'y'): void {
    const objects = drawingsOf(editor)
    if (objects) distributeSelection(objects.controller, axis)
  },

  /** Shows handles for the points of the selected shape's outline, until something else is pressed. */
  zyl_editPoints(editor: SpreadsheetEditor): void {
    const objects = drawingsOf(editor)
    if (objects) editPoints(objects.controller)
  },

  /**
   * Lets the user edit the text of the selected shape, like a second tap on it. Only works if a single shape is
   * selected.
   */
  zyl_editShapeText(editor: SpreadsheetEditor): void {
    const objects = drawingsOf(editor)
    if (!objects || startTextEditOfSelection(objects.controller) === 0) return
    syncTextCursor(objects.controller)
    objects.selectionChanged()
    editor.textInput?.showKeyboard()
  },
}

registerCommands(SpreadsheetEditor, 'none', queries)
registerCommands(SpreadsheetEditor, 'edit', commands)
registerInkCommands(
  SpreadsheetEditor,
  editor => drawingsOf(editor)?.controller,
  editor => drawingsAfterInput(editor)?.controller,
)
registerMergeCommands(SpreadsheetEditor, editor => drawingsOf(editor)?.controller)
registerPluginCommands(SpreadsheetEditor, async () => {
  const { embeddedObjectMethods } = await import('../../../common/editor/embedded-object-methods')
  return embeddedObjectMethods(editor => drawingsOf(editor)?.controller)
})
registerChartCode(() => import('./chart-commands'), { isNeededToShow: true })

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends
      CommandMethods<typeof queries>,
      RestrictedCommandMethods<typeof commands>,
      InkCommands,
      PluginCommands,
      MergeCommands {}
}
