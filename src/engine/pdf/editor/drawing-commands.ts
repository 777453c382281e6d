import { applyDrawingProps } from '../../common/drawing/control/commands/apply-properties'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { describeSelection, type DescribedDrawings } from '../../common/drawing/control/commands/describe-selection'
import type { zyl_CImgProperty, zyl_CShapeProperty } from '../../common/drawing/control/commands/interface-records'
import { editPoints } from '../../common/drawing/control/gestures/point-editing'
import { replaceSelectionWithImage } from '../../common/drawing/control/commands/replace-with-image'
import { removeSelectedDrawings } from '../../common/drawing/control/commands/remove-drawings'
import { getSelectedDrawings } from '../../common/drawing/control/selection/selection'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { registerChartCode } from '../../common/editor/chart-code'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { registerInkCommands, type InkCommands } from '../../common/editor/ink-commands'
import { type MergeCommands, registerMergeCommands } from '../../common/editor/merge-commands'
import { withFillPicture } from '../../common/page/fill-picture'
import { bringPictures, bringPicturesFrom } from '../../common/page/picture-upload'
import { drawingHolders } from '../document/page-object'
import { addShape } from '../drawings/insert-drawings'
import { addImages } from '../drawings/insert-pictures'
import { CPdfDrawing } from '../drawings/page-drawing'
import { addTable } from '../drawings/insert-table'
import { PdfEditor } from './pdf-editor'

const unrestricted = {
  /**
   * Returns the common properties of the selected drawings, or undefined if none is selected. Called by screens when
   * they show these properties.
   */
  zyl_getSelectedDrawings(editor: PdfEditor): DescribedDrawings | undefined {
    const { drawings } = editor
    const described = describeSelection(drawings)
    const { ShapeProperties: shape } = described?.value ?? {}
    // The type of an annotation or field defines its shape.
    if (shape && !getSelectedDrawings(drawings).every(isOnPage)) shape.HasFixedForm = true
    return described
  },

  // The drawings check permissions themselves, because annotations can also be changed with permission to comment.

  /** Changes the selected drawings. Fields of `props` that are not set stay unchanged. */
  zyl_setGraphicObjectProps(editor: PdfEditor, props: zyl_CImgProperty | zyl_CShapeProperty): void {
    withFillPicture(editor, props, picture => applyDrawingProps(editor.drawings, props, picture))
  },

  /** Lets the user drag the corners of the selected drawing, until something else is pressed. */
  zyl_editPoints(editor: PdfEditor): void {
    editPoints(editor.drawings)
  },

  zyl_removeSelectedDrawings(editor: PdfEditor): void {
    removeSelectedDrawings(editor.drawings)
  },
}

const commands = {
  /** Inserts pictures that the user picks on the device. Must be called while a tap is handled. */
  zyl_addImage(editor: PdfEditor): Promise<void> {
    return bringPictures(editor, ids => void addImages(editor.document, ids), { severalFiles: true })
  },

  AddImageUrl(editor: PdfEditor, addresses: readonly string[]): Promise<void> {
    return bringPicturesFrom(editor, addresses, ids => void addImages(editor.document, ids))
  },

  /** Inserts a shape. `preset` is its name in the gallery. */
  AddShapeOnCurrentPage(editor: PdfEditor, preset: string): void {
    addShape(editor.document, preset)
  },

  /** Inserts a diagram. `id` is the position of its layout in the gallery. */
  async zyl_addSmartArt(editor: PdfEditor, id: number): Promise<void> {
    const { addSmartArt } = await import('../drawings/insert-smart-art')
    addSmartArt(editor.document, id)
  },

  zyl_addTable(editor: PdfEditor, columns: number, rows: number): void {
    addTable(editor.document, columns, rows)
  },

  /**
   * Replaces the selected drawing with a picture from `address`, or with one that the user picks on the device. Without
   * an address, this must be called while a tap is handled.
   */
  zyl_replaceImage(editor: PdfEditor, address?: string): Promise<void> {
    const replace = ([id = '']: readonly string[]): void => void replaceSelectionWithImage(editor.drawings, id)
    return address === undefined ? bringPictures(editor, replace) : bringPicturesFrom(editor, [address], replace)
  },
}

/** Whether a drawing belongs to the page itself, and not to an annotation or field. */
const isOnPage = (drawing: GraphicObjectBase): boolean =>
  drawingHolders.get(outermostOf(drawing)) instanceof CPdfDrawing

registerCommands(PdfEditor, 'none', unrestricted)
registerCommands(PdfEditor, 'edit', commands)
registerInkCommands(PdfEditor, editor => editor.drawings)
registerMergeCommands(PdfEditor, ({ drawings }) =>
  getSelectedDrawings(drawings).every(isOnPage) ? drawings : undefined,
)
registerChartCode(() => import('./chart-commands'))
declare module './pdf-editor' {
  interface PdfEditor
    extends
      CommandMethods<typeof unrestricted>,
      RestrictedCommandMethods<typeof commands>,
      InkCommands,
      MergeCommands {}
}
