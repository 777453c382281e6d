import { applyDrawingProps } from '../../common/drawing/control/commands/apply-properties'
import {
  alignSelection,
  alignSelectionAt,
  distributeSelection,
  type AlignmentSide,
} from '../../common/drawing/control/commands/arranging'
import { describeSelection, type DescribedDrawings } from '../../common/drawing/control/commands/describe-selection'
import { groupSelection, ungroupSelection } from '../../common/drawing/control/commands/group-commands'
import { zyl_CImgProperty, type zyl_CShapeProperty } from '../../common/drawing/control/commands/interface-records'
import { editPoints } from '../../common/drawing/control/gestures/point-editing'
import { removeSelectedDrawings } from '../../common/drawing/control/commands/remove-drawings'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { registerChartCode } from '../../common/editor/chart-code'
import { registerInkCommands, type InkCommands } from '../../common/editor/ink-commands'
import { type PluginCommands, registerPluginCommands } from '../../common/editor/plugin-commands'
import { type MergeCommands, registerMergeCommands } from '../../common/editor/merge-commands'
import { withFillPicture } from '../../common/page/fill-picture'
import { bringPictures, bringPicturesFrom } from '../../common/page/picture-upload'
import { insertPictures, replaceWithPicture } from '../model/commands/place-objects'
import { addShape } from '../model/commands/new-shapes'
import { drawingsOn } from '../model/slide-drawings'
import { PresentationEditor } from './presentation-editor'

const queries = {
  /**
   * Returns the common properties of the selected drawings, or undefined if none is selected. Screens call this when
   * they show the properties.
   */
  zyl_getSelectedDrawings(editor: PresentationEditor): DescribedDrawings | undefined {
    return editor.drawings && describeSelection(editor.drawings)
  },
}

const commands = {
  /** Lets the user pick pictures on the device and adds them to the slide. Must be called while a tap is handled. */
  zyl_addImage(editor: PresentationEditor): Promise<void> {
    return bringPictures(editor, ids => void insertPictures(editor.presentation, ids), { severalFiles: true })
  },

  AddImageUrl(editor: PresentationEditor, addresses: readonly string[]): Promise<void> {
    return bringPicturesFrom(editor, addresses, ids => void insertPictures(editor.presentation, ids))
  },

  /**
   * Replaces the selected drawing with a picture from `address`, or one that the user picks on the device. Without an
   * address, it must be called while a tap is handled.
   */
  zyl_replaceImage(editor: PresentationEditor, address?: string): Promise<void> {
    const replace = ([id = '']: readonly string[]): void => replaceWithPicture(editor.presentation, id)
    return address === undefined ? bringPictures(editor, replace) : bringPicturesFrom(editor, [address], replace)
  },

  /**
   * Adds a shape in the middle of the slide, or lets the user draw a free line. `preset` is the name of the shape in
   * the gallery.
   */
  AddShapeOnCurrentPage(editor: PresentationEditor, preset: string): void {
    addShape(editor.presentation, preset)
  },

  /** Adds a diagram. `id` is the index of its layout in the gallery. */
  async zyl_addSmartArt(editor: PresentationEditor, id: number): Promise<void> {
    const { insertSmartArt } = await import('./new-smart-art')
    insertSmartArt(editor.presentation, id)
  },

  /** Changes the selected drawings. Fields of `props` that are not set keep their values. */
  zyl_setGraphicObjectProps(editor: PresentationEditor, props: zyl_CImgProperty | zyl_CShapeProperty): void {
    const { drawings } = editor
    if (drawings) withFillPicture(editor, props, picture => applyDrawingProps(drawings, props, picture))
  },

  /** Shows handles for the points of the selected shape's outline, until something else is pressed. */
  zyl_editPoints(editor: PresentationEditor): void {
    if (editor.drawings) editPoints(editor.drawings)
  },

  zyl_removeSelectedDrawings(editor: PresentationEditor): void {
    if (editor.drawings) removeSelectedDrawings(editor.drawings)
  },

  zyl_groupDrawings(editor: PresentationEditor): void {
    if (editor.drawings) groupSelection(editor.drawings)
  },

  zyl_ungroupDrawings(editor: PresentationEditor): void {
    if (editor.drawings) ungroupSelection(editor.drawings)
  },

  /** Aligns the selected drawings at `position`, in mm on the slide, or else at a side of the slide. */
  zyl_alignDrawings(editor: PresentationEditor, side: AlignmentSide, position?: number): void {
    if (!editor.drawings) return
    if (position === undefined) alignSelection(editor.drawings, side, { toPage: true })
    else alignSelectionAt(editor.drawings, side, position)
  },

  /** Distributes the selected drawings between the two outer ones, or over the whole slide. */
  zyl_distributeDrawings(editor: PresentationEditor, axis: 'x' | 'y', target: 'selected' | 'page' | 'margins'): void {
    if (editor.drawings) distributeSelection(editor.drawings, axis, { toPage: target !== 'selected' })
  },
}

/** Returns the drawings on which pens draw: those of a running show, or of the current slide, even from the notes. */
function drawingsForInk({ page, presentation: { currentPage } }: PresentationEditor) {
  return page?.cover?.drawings ?? (currentPage && drawingsOn(currentPage).controller)
}

registerCommands(PresentationEditor, 'none', queries)
registerCommands(PresentationEditor, 'edit', commands)
registerInkCommands(PresentationEditor, drawingsForInk, editor => {
  if (!editor.page?.cover?.drawings) editor.page?.focus('slide')
  return drawingsForInk(editor)
})
registerMergeCommands(PresentationEditor, ({ drawings }) => drawings)
registerPluginCommands(PresentationEditor, async () => {
  const { embeddedObjectMethods } = await import('../../common/editor/embedded-object-methods')
  return embeddedObjectMethods(editor => editor.drawings)
})
registerChartCode(() => import('./chart-commands'))
declare module './presentation-editor' {
  interface PresentationEditor
    extends
      CommandMethods<typeof queries>,
      RestrictedCommandMethods<typeof commands>,
      InkCommands,
      PluginCommands,
      MergeCommands {}
}
