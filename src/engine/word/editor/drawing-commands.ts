import { applyDrawingProps } from '../../common/drawing/control/commands/apply-properties'
import { alignSelectionAt, type AlignmentSide } from '../../common/drawing/control/commands/arranging'
import type { DescribedDrawings } from '../../common/drawing/control/commands/describe-selection'
import { DrawingAction } from '../../common/drawing/control/commands/drawing-actions'
import { changeOrder } from '../../common/drawing/control/commands/drawing-order'
import {
  zyl_CImgProperty,
  type DrawingOrder,
  type zyl_CShapeProperty,
} from '../../common/drawing/control/commands/interface-records'
import { editPoints } from '../../common/drawing/control/gestures/point-editing'
import { fillPicturePlace } from '../../common/drawing/control/commands/replace-with-image'
import { getSelectedDrawings } from '../../common/drawing/control/selection/selection'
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
import { insertPictures, sizeForPage, type ImageRecord } from '../drawings/insert-drawing'
import { mergeShapes } from '../drawings/merge-shapes'
import { addShapeOnPage } from '../drawings/new-shapes'
import { insertOrReplaceImage } from '../drawings/replace-drawings'
import { removeSelectedDrawings } from '../drawings/remove-drawings'
import { describeSelectedDrawings } from '../drawings/text-placement'
import { setWatermark, type WatermarkSettings } from '../drawings/watermark'
import { editWrapBoundary } from '../drawings/wrap-boundary'
import { WordEditor } from './word-editor'

const queries = {
  /**
   * Returns the common properties of the selected drawings, or undefined if none is selected. Screens call this when
   * they show the properties.
   */
  zyl_getSelectedDrawings(editor: WordEditor): DescribedDrawings | undefined {
    const manager = drawingsOf(editor.document)
    return manager && describeSelectedDrawings(manager)
  },
}

/** Changes the selected drawings in one undo step. */
function change(editor: WordEditor, description: number, step: (manager: WordDrawingsManager) => void): void {
  const manager = drawingsOf(editor.document)
  if (!manager || manager.selectedDrawings.length === 0) return
  runAction(editor.document, description, () => step(manager))
  manager.redrawOverlay()
}

/** Returns the page with the cursor or selection, or the first visible page if that page isn't visible. */
function currentPage({ document, page }: WordEditor): number {
  const shown = page?.view.visiblePages
  const cursorPage = findCursorPlace(document)?.page ?? 0
  return shown && (cursorPage < shown.first || shown.last < cursorPage) ? shown.first : cursorPage
}

/** Returns pictures with sizes at which the page shows them as a whole. Only loaded pictures have a size. */
function recordsOf(manager: WordDrawingsManager, ids: readonly string[]): readonly ImageRecord[] {
  return ids.map(src => {
    const image = imageLoader.findImage(src)
    return { src, Image: image && sizeForPage(manager, { width: image.naturalWidth, height: image.naturalHeight }) }
  })
}

function insertLoaded(editor: WordEditor, ids: readonly string[]): void {
  const manager = drawingsOf(editor.document)
  if (manager)
    runAction(editor.document, DocumentAction.Drawings, () => insertPictures(manager, recordsOf(manager, ids)))
}

const commands = {
  /**
   * Lets the user choose pictures from the device and inserts them into the text. Must be called within the user's tap.
   */
  zyl_addImage(editor: WordEditor): Promise<void> {
    return bringPictures(editor, ids => insertLoaded(editor, ids), { severalFiles: true })
  },

  AddImageUrl(editor: WordEditor, addresses: readonly string[]): Promise<void> {
    return bringPicturesFrom(editor, addresses, ids => insertLoaded(editor, ids))
  },

  /**
   * Replaces the selected picture with the one at this address. Without an address, the user chooses a picture from the
   * device, so the call must happen within the user's tap.
   */
  zyl_replaceImage(editor: WordEditor, address?: string): Promise<void> {
    const replace = (ids: readonly string[]): void => {
      const manager = drawingsOf(editor.document)
      const [image] = manager ? recordsOf(manager, ids) : []
      if (!image || !manager || fillPicturePlace(manager, image.src)) return
      change(editor, DocumentAction.Drawings, () => insertOrReplaceImage(manager, image))
    }
    return address === undefined ? bringPictures(editor, replace) : bringPicturesFrom(editor, [address], replace)
  },

  /** Adds a shape in the middle of the current page. `preset` is its name in the gallery. */
  AddShapeOnCurrentPage(editor: WordEditor, preset: string): void {
    const manager = drawingsOf(editor.document)
    if (manager) addShapeOnPage(manager, preset, currentPage(editor))
  },

  /** Inserts a diagram. `id` is the index of its layout in the gallery. */
  async zyl_addSmartArt(editor: WordEditor, id: number): Promise<void> {
    const { insertSmartArt } = await import('./new-smart-art')
    insertSmartArt(editor.document, id)
  },

  /** Changes the selected drawings. Fields that are undefined stay unchanged. */
  zyl_setGraphicObjectProps(editor: WordEditor, props: zyl_CImgProperty | zyl_CShapeProperty): void {
    const manager = drawingsOf(editor.document)
    if (!manager) return
    const { Order } = props instanceof zyl_CImgProperty ? props : {}
    if (Order) orderDrawings(editor, Order)
    const others = Order ? Object.assign(new zyl_CImgProperty(), props, { Order: undefined }) : props
    withFillPicture(editor, others, picture => {
      applyDrawingProps(manager, others, picture)
      // A new size or wrapping can move the drawing to another page.
      request(editor.document, ActionFlag.ScrollToCursor)
    })
  },

  /** Shows handles on the outline points of the selected shape until something else is pressed. */
  zyl_editPoints(editor: WordEditor): void {
    const manager = drawingsOf(editor.document)
    if (manager) editPoints(manager)
  },

  /** Shows handles on the outline that text follows around the selected drawing. */
  zyl_editWrapPolygon(editor: WordEditor): void {
    const manager = drawingsOf(editor.document)
    if (manager) editWrapBoundary(manager)
  },

  /** Sets the watermark behind the text of all pages that share the current page's header. Undefined removes it. */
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

  /** Aligns one side of the selected drawings. `position` is in mm on the page of each drawing. */
  zyl_alignDrawings(editor: WordEditor, side: AlignmentSide, position: number): void {
    const manager = drawingsOf(editor.document)
    if (manager) alignSelectionAt(manager, side, position)
  },

  zyl_distributeDrawings(editor: WordEditor, axis: 'x' | 'y', target: DistributionTarget): void {
    const manager = drawingsOf(editor.document)
    if (manager) distributeDrawings(manager, axis, target)
  },
}

/**
 * Changes the stacking order of the selected drawings. For selected members of a group, only the order within the group
 * changes.
 */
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
