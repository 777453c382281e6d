import { applyDrawingProps } from '../../common/drawing/control/apply-properties'
import { alignSelectionAt, type AlignmentSide } from '../../common/drawing/control/arranging'
import type { DescribedDrawings } from '../../common/drawing/control/describe-selection'
import { DrawingAction } from '../../common/drawing/control/drawing-actions'
import { changeOrder } from '../../common/drawing/control/drawing-order'
import {
  zyl_CImgProperty,
  type DrawingOrder,
  type zyl_CShapeProperty,
} from '../../common/drawing/control/interface-records'
import { editPoints } from '../../common/drawing/control/point-editing'
import { getSelectedDrawings } from '../../common/drawing/control/selection'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { registerChartCode } from '../../common/editor/chart-code'
import { type InkCommands, registerInkCommands } from '../../common/editor/ink-commands'
import { type PluginCommands, registerPluginCommands } from '../../common/editor/plugin-commands'
import { type MergeCommands, registerMergeCommands } from '../../common/editor/merge-commands'
import { imageLoader } from '../../common/images/image-loader'
import { withFillPicture } from '../../common/page/fill-picture'
import { bringPictures, bringPicturesFrom } from '../../common/page/picture-upload'
import { ActionFlag, request, runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { findCursorPlace } from '../document/held-view'
import { distributeDrawings, type DistributionTarget } from '../drawings/arrange-drawings'
import { changeHeights } from '../drawings/drawing-order'
import { drawingsOf, type WordDrawingsManager } from '../drawings/drawings-manager'
import { groupSelected, ungroupSelected } from '../drawings/group-drawings'
import { insertPictures, type ImageRecord } from '../drawings/insert-drawing'
import { mergeShapes } from '../drawings/merge-shapes'
import { addShapeOnPage } from '../drawings/new-shapes'
import { insertOrReplaceImage } from '../drawings/replace-drawings'
import { removeSelectedDrawings } from '../drawings/remove-drawings'
import { describeSelectedDrawings } from '../drawings/text-placement'
import { setWatermark, type WatermarkSettings } from '../drawings/watermark'
import { editWrapBoundary } from '../drawings/wrap-boundary'
import { WordEditor } from './word-editor'

const queries = {
  /** What the selected drawings have in common; undefined while none is selected. Screens ask when they show it. */
  zyl_getSelectedDrawings(editor: WordEditor): DescribedDrawings | undefined {
    const manager = drawingsOf(editor.document)
    return manager && describeSelectedDrawings(manager)
  },
}

/** One step about the selected drawings. */
function change(editor: WordEditor, description: number, step: (manager: WordDrawingsManager) => void): void {
  const manager = drawingsOf(editor.document)
  if (!manager || manager.selectedDrawings.length === 0) return
  runAction(editor.document, description, () => step(manager))
  manager.redrawOverlay()
}

/** The page with the cursor or the selection. */
function currentPage({ document, page }: WordEditor): number {
  const shown = page?.view.visiblePages
  const held = findCursorPlace(document)?.page ?? 0
  return shown && (held < shown.first || shown.last < held) ? shown.first : held
}

/** Pictures whose sizes are known: they have been loaded. */
function recordsOf(ids: readonly string[]): readonly ImageRecord[] {
  return ids.map(src => {
    const image = imageLoader.findImage(src)
    return { src, Image: image && { width: image.naturalWidth, height: image.naturalHeight } }
  })
}

function insertLoaded(editor: WordEditor, ids: readonly string[]): void {
  const manager = drawingsOf(editor.document)
  if (manager) runAction(editor.document, DocumentAction.Drawings, () => insertPictures(manager, recordsOf(ids)))
}

const commands = {
  /** The user picks pictures on the device, which come into the text. To be called inside his tap. */
  zyl_addImage(editor: WordEditor): Promise<void> {
    return bringPictures(editor, ids => insertLoaded(editor, ids), { severalFiles: true })
  },

  AddImageUrl(editor: WordEditor, addresses: readonly string[]): Promise<void> {
    return bringPicturesFrom(editor, addresses, ids => insertLoaded(editor, ids))
  },

  /** The selected picture gets another one: from the address, or else from the device, to be called inside the user's tap. */
  zyl_replaceImage(editor: WordEditor, address?: string): Promise<void> {
    const replace = (ids: readonly string[]): void => {
      const [image] = recordsOf(ids)
      if (image) change(editor, DocumentAction.Drawings, manager => insertOrReplaceImage(manager, image))
    }
    return address === undefined ? bringPictures(editor, replace) : bringPicturesFrom(editor, [address], replace)
  },

  /** In the middle of the page with the cursor, by its name in the gallery. */
  AddShapeOnCurrentPage(editor: WordEditor, preset: string): void {
    const manager = drawingsOf(editor.document)
    if (manager) addShapeOnPage(manager, preset, currentPage(editor))
  },

  /** A layout of the gallery, by its place there. */
  async zyl_addSmartArt(editor: WordEditor, id: number): Promise<void> {
    const { insertSmartArt } = await import('./new-smart-art')
    insertSmartArt(editor.document, id)
  },

  /** Fields that are not set stay as they are. */
  zyl_setGraphicObjectProps(editor: WordEditor, props: zyl_CImgProperty | zyl_CShapeProperty): void {
    const manager = drawingsOf(editor.document)
    if (!manager) return
    const { Order } = props instanceof zyl_CImgProperty ? props : {}
    if (Order) orderDrawings(editor, Order)
    const others = Order ? Object.assign(new zyl_CImgProperty(), props, { Order: undefined }) : props
    withFillPicture(editor, others, picture => {
      applyDrawingProps(manager, others, picture)
      // With another size or wrapping, it can come on another page.
      request(editor.document, ActionFlag.ScrollToCursor)
    })
  },

  /** Those of the outline of the selected shape get handles, until something else is pressed. */
  zyl_editPoints(editor: WordEditor): void {
    const manager = drawingsOf(editor.document)
    if (manager) editPoints(manager)
  },

  /** The outline that text follows around the selected drawing gets handles. */
  zyl_editWrapPolygon(editor: WordEditor): void {
    const manager = drawingsOf(editor.document)
    if (manager) editWrapBoundary(manager)
  },

  /** Behind the text of all pages with the header of the current one. Undefined takes it away. */
  zyl_setWatermark(editor: WordEditor, settings: WatermarkSettings | undefined): void {
    const manager = drawingsOf(editor.document)
    const page = currentPage(editor)
    if (!manager) return
    runAction(editor.document, DocumentAction.Watermark, () => setWatermark(manager, page, settings), {
      headersFooters: true,
    })
  },

  zyl_removeSelectedDrawings(editor: WordEditor): void {
    change(editor, DrawingAction.Remove, removeSelectedDrawings)
  },

  zyl_groupDrawings(editor: WordEditor): void {
    change(editor, DrawingAction.Group, groupSelected)
  },

  zyl_ungroupDrawings(editor: WordEditor): void {
    change(editor, DrawingAction.Ungroup, ungroupSelected)
  },

  /** `place` is in mm on the page of each drawing. */
  zyl_alignDrawings(editor: WordEditor, side: AlignmentSide, place: number): void {
    const manager = drawingsOf(editor.document)
    if (manager) alignSelectionAt(manager, side, place)
  },

  zyl_distributeDrawings(editor: WordEditor, axis: 'x' | 'y', target: DistributionTarget): void {
    const manager = drawingsOf(editor.document)
    if (manager) distributeDrawings(manager, axis, target)
  },
}

/** Members of a group that was entered move among each other. */
function orderDrawings(editor: WordEditor, order: DrawingOrder): void {
  const manager = drawingsOf(editor.document)
  if (!manager) return
  const drawings = getSelectedDrawings(manager)
  if (manager.activeGroup) change(editor, DrawingAction.ChangeOrder, () => changeOrder(manager, drawings, order))
  else changeHeights(manager, drawings, order)
  manager.redrawOverlay()
}

registerCommands(WordEditor, 'none', queries)
registerCommands(WordEditor, 'edit', commands)
registerInkCommands(WordEditor, ({ document }) => drawingsOf(document))
registerMergeCommands(WordEditor, ({ document }) => drawingsOf(document), mergeShapes)
registerPluginCommands(WordEditor, async () => (await import('./plugin-methods')).pluginMethods)
registerChartCode(() => import('./chart-commands'))
declare module './word-editor' {
  interface WordEditor
    extends
      CommandMethods<typeof queries>,
      RestrictedCommandMethods<typeof commands>,
      InkCommands,
      PluginCommands,
      MergeCommands {}
}
