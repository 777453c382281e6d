import { addToParagraph } from '../../../../word/blocks/container-typing'
import { applyingToAll } from '../../../../word/blocks/container-selection'
import { CTextPrItem } from '../../../../word/text/run/text-pr-item'
import { CPictureFillSpec } from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { lineFromUiStroke, type zyl_CStroke } from '../../format/stroke-conversion'
import { CTextAutofit, CTextBodyProps, CTextWarp } from '../../format/text-body-properties'
import { getOwnBodyProps } from '../../shape-text/body-props'
import { canRotate, getLock, setLock } from '../../objects/drawing-locks'
import { nonVisualFields, shapeFields, transformFields } from '../../objects/drawing-props'
import { applyImageSize, setRotation } from '../../objects/drawing-size'
import { memberSpace } from '../../objects/drawing-transform'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { editedLookOf } from '../../objects/shape/edited-look'
import { getPictureFill, setPictureFill } from '../../objects/picture/image-ids'
import { presetGeometry } from '../../geometry/preset-geometries'
import { Shape } from '../../objects/shape/shape'
import { CShapeGroup, leavesOf } from '../../objects/shape/shape-group'
import { fitToText, setBodyProps } from '../../shape-text/text-autofit'
import { outermostOf, runSelectionCommand } from './command-protocol'
import type { GraphicObjectsController } from '../controller'
import { DrawingAction } from './drawing-actions'
import { changesOf, describeFrame, describeLook, getPosition } from './describe-selection'
import { changeOrder } from './drawing-order'
import { refitGroup } from './grouping'
import { fillFromInterface } from './interface-fills'
import { CParagraphPropsInfo, zyl_CImgProperty, type TextArtInfo, type zyl_CShapeProperty } from './interface-records'
import { showInSameBox, showOtherPicture } from './other-picture'
import { applyUploadedPicture } from './pending-picture-fill'
import { untieMoved } from '../connectors/attached-ends'
import {
  getNearDrawings,
  getSelectedDrawings,
  getSelectedUnits,
  isObjectProtected,
  isTextProtected,
} from '../selection/selection'
import { fitShape, fitTextsInGroup } from '../text/text-commands'
import { applyParagraphPropsInfo } from '../text/text-properties'
import { connectorsAttachedTo, withConnectors } from '../tracks/connector'
import { CMoveTrack } from '../tracks/move'

/**
 * Applies the fields that are set in `changes` to the selected drawings, as one undo step. Does nothing if the text or
 * the drawings are protected. If `pictureId` is given, that picture then replaces those with which the drawings are
 * filled.
 */
export function applyDrawingProps(
  controller: GraphicObjectsController,
  changes: CParagraphPropsInfo | zyl_CImgProperty | zyl_CShapeProperty,
  pictureId?: string,
): void {
  if (changes instanceof CParagraphPropsInfo) return applyParagraphPropsInfo(controller, changes)
  const shape = changes instanceof zyl_CImgProperty ? changes.ShapeProperties : changes
  const isAboutText = shape?.TextArt !== undefined || shape?.TextDirection !== undefined || shape?.Columns !== undefined
  if (isAboutText ? isTextProtected(controller) : isObjectProtected(controller)) return
  const description = DrawingAction.ChangeProperties
  const isReplaced = changes instanceof zyl_CImgProperty && changes.ImageUrl !== undefined
  const movesConnectors = shape?.type !== undefined || isReplaced || isPlacement(frameIn(changes))
  const extra = movesConnectors
    ? connectorsAttachedTo(getNearDrawings(controller), getSelectedDrawings(controller))
    : []
  const change = (): void => {
    applyProperties(controller, changes)
    if (pictureId !== undefined) fillWithPicture(getSelectedDrawings(controller).flatMap(leavesOf), pictureId)
  }
  runSelectionCommand(controller, change, { description, extra })
}

function fillWithPicture(drawings: readonly GraphicObjectBase[], id: string): void {
  for (const drawing of drawings) {
    const { fill: value, setFill: set } = editedLookOf(drawing)
    applyUploadedPicture({ fill: { value, set } }, id)
  }
}

/** Applies the fields that are set in `record` to the selected drawings, as part of a running undo step. */
function applyProperties(controller: GraphicObjectsController, record: zyl_CImgProperty | zyl_CShapeProperty): void {
  const { owner } = controller
  const drawings = getSelectedDrawings(controller)
  const shape = record instanceof zyl_CImgProperty ? record.ShapeProperties : record
  const leaves = drawings.flatMap(leavesOf)
  if (shape?.type !== undefined) changeForm(controller, leaves, shape.type)
  if (shape) for (const drawing of leaves) applyLook(controller, drawing, changesOf(shape, describeLook(drawing)))
  const frame = frameIn(record)
  const frames = drawings.map(drawing => [drawing, changesOf(frame, describeFrame(drawing))] as const)
  const { ImageUrl: picture, Order } = record instanceof zyl_CImgProperty ? record : {}
  const replaced = picture ? leaves.filter(drawing => showsOther(drawing, picture)) : []
  const resized = frames.filter(([, changes]) => isPlacement(changes)).map(([drawing]) => drawing)
  const placed = [...new Set([...resized, ...replaced])]
  const hasSize = frame.Width !== undefined && frame.Height !== undefined
  const sized = new Set(
    frames.flatMap(([drawing, { Width, Height }]) => (hasSize && (Width ?? Height) !== undefined ? drawing : [])),
  )
  const applyFrames = (): void => {
    for (const drawing of replaced) {
      if (sized.has(drawing)) showInSameBox(drawing, picture ?? '')
      else showOtherPicture(owner, drawing, picture ?? '')
    }
    refitGroupsOf(replaced)
    untieMoved(frames.flatMap(([drawing, changes]) => applyFrame(drawing, changes) ?? []))
    refitGroupsOf(placed)
  }
  if (placed.length > 0) withConnectors(getNearDrawings(controller), placed, applyFrames)
  else applyFrames()
  if (picture) for (const drawing of leaves) if (isPlace(drawing)) fillPlace(drawing, picture)
  if (Order) changeOrder(controller, getSelectedUnits(controller), Order)
  if (placed.length > 0) owner.placed?.([...new Set(placed.map(outermostOf))], 'resize')
  // Applied last, so that a resized drawing keeps its position unless `record` contains another one.
  if (record instanceof zyl_CImgProperty) owner.applyTextPlacement?.(drawings, record)
}

function refitGroupsOf(drawings: readonly GraphicObjectBase[]): void {
  for (const group of new Set(drawings.map(drawing => drawing.group))) if (group) refitGroup(group)
}

/** Whether a drawing is a placeholder for pictures in a diagram. */
const isPlace = (drawing: GraphicObjectBase): boolean => drawing.group?.isPicturePlace(drawing) === true

function fillPlace(drawing: GraphicObjectBase, rasterImageId: string): void {
  const fill = getPictureFill(drawing)?.copy() ?? new CPictureFillSpec()
  // Unread records of the fill are dropped, because they can contain the old picture in a different form.
  setPictureFill(drawing, Object.assign(fill, { rasterImageId, unread: undefined }))
}

/** Whether a drawing is a picture that shows something else. */
function showsOther(drawing: GraphicObjectBase, picture: string): boolean {
  return drawing.kind === 'picture' && !isPlace(drawing) && getPictureFill(drawing)?.rasterImageId !== picture
}

function setFields(record: object): object {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined))
}

type Frame = Partial<
  Pick<
    zyl_CShapeProperty,
    'Width' | 'Height' | 'Position' | 'Rotation' | 'LockAspect' | 'Name' | 'Title' | 'Description'
  >
>

/**
 * Returns the position, size and names that are set in a record. For a picture, they can also be in the record of its
 * shape.
 */
function frameIn(record: zyl_CImgProperty | zyl_CShapeProperty): Frame {
  const inside = record instanceof zyl_CImgProperty ? record.ShapeProperties : undefined
  return { ...setFields(inside ?? {}), ...setFields(record) }
}

/** Whether a record moves, resizes or rotates drawings. */
function isPlacement({ Width, Height, Position, Rotation }: Frame): boolean {
  return [Width, Height, Position, Rotation].some(value => value !== undefined)
}

/** Applies position, size and names. Returns the track that has moved the drawing, if there was a position. */
function applyFrame(drawing: GraphicObjectBase, frame: Frame): CMoveTrack | undefined {
  const { Width: width, Height: height, Position, Rotation, LockAspect, Name, Title, Description } = frame
  if (LockAspect !== undefined) setLock(drawing, 'noChangeAspect', LockAspect)
  if (Name !== undefined || Title !== undefined || Description !== undefined) {
    const common = drawing.props.nonVisual.cNvPr.copy()
    if (Name !== undefined) common.name = Name
    if (Title !== undefined) common.title = Title
    if (Description !== undefined) common.descr = Description
    nonVisualFields.cNvPr.set(drawing, common)
  }
  if ((width !== undefined || height !== undefined) && getLock(drawing, 'noResize') !== true) {
    applySize(drawing, width, height)
    outermostOf(drawing).recalculate()
    if (drawing instanceof Shape) fitToText(drawing)
    else if (drawing instanceof CShapeGroup) fitTextsInGroup(drawing)
  }
  if (Rotation !== undefined && canRotate(drawing)) setRotation(drawing, Rotation)
  if (!Position || getLock(drawing, 'noMove') === true) return undefined
  outermostOf(drawing).recalculate()
  const before = getPosition(drawing)
  const track = new CMoveTrack(drawing)
  track.track(Position.x - before.x, Position.y - before.y, track.page)
  track.end()
  return track
}

/** Sets the displayed size of a drawing, in mm. Undefined lengths stay as they are. */
function applySize(drawing: GraphicObjectBase, width: number | undefined, height: number | undefined): void {
  const { cx, cy } = memberSpace(drawing.group)
  const size = { width: width && width / cx, height: height && height / cy }
  applyImageSize(drawing, size)
  if (!(drawing instanceof CShapeGroup)) return
  // The members already have their new sizes, so the group's box and its inner coordinate space grow by the same
  // factor.
  for (const [length, ext, chExt] of [
    [size.width, transformFields.extX, transformFields.chExtX],
    [size.height, transformFields.extY, transformFields.chExtY],
  ] as const) {
    const [before = 0, inside = 0] = [ext.get(drawing), chExt.get(drawing)]
    if (length === undefined || before === 0) continue
    chExt.set(drawing, (inside * length) / before)
    ext.set(drawing, length)
  }
  drawing.drawingBase?.refreshFromTransform()
}

/**
 * Replaces the outline of drawings with a preset shape, and keeps their box, text and colours. Connectors move to the
 * connection sites of the new outline.
 */
function changeForm(controller: GraphicObjectsController, drawings: readonly GraphicObjectBase[], name: string): void {
  const preset = name === 'textRect' ? 'rect' : name
  const changed = drawings.filter(drawing => {
    const { kind } = drawing
    const hasForm = kind === 'shape' || kind === 'picture'
    return hasForm && getLock(drawing, 'noChangeShapeType') !== true && drawing.getGeometry()?.preset !== preset
  })
  const change = (): void => {
    for (const drawing of changed) shapeFields.geometry.set(drawing, presetGeometry(preset))
  }
  if (changed.length > 0) withConnectors(getNearDrawings(controller), changed, change)
}

type Look = Partial<zyl_CShapeProperty>

/** Applies the colours, outline and text settings of a record to one drawing. */
function applyLook(controller: GraphicObjectsController, drawing: GraphicObjectBase, look: Look): void {
  const { fill, stroke } = look
  const isConnector = drawing.kind === 'connector'
  if (fill && !isConnector) {
    const { brush, fill: ownFill, setFill } = editedLookOf(drawing)
    setFill(fillFromInterface(fill, ownFill ?? brush))
  }
  if (stroke) applyStroke(drawing, stroke)
  if (drawing instanceof Shape && !isConnector) applyTextFrame(controller, drawing, look)
}

function applyStroke(drawing: GraphicObjectBase, stroke: zyl_CStroke): void {
  const { line: ln, pen, setLine } = editedLookOf(drawing)
  // If the line's colour comes from the style, it is copied so that it can be made transparent.
  const isFaded = stroke.transparent !== undefined && stroke.color === undefined && !ln?.fill
  const line = isFaded ? Object.assign(ln?.copy() ?? new CLineSpec(), { fill: pen?.fill }) : ln
  setLine(lineFromUiStroke(stroke, line, drawing.parent?.colorContext))
}

function applyTextFrame(
  controller: GraphicObjectsController,
  shape: Shape,
  { Insets, Anchor, TextDirection, Columns, Autofit, TextArt }: Look,
): void {
  const { left: lIns, top: tIns, right: rIns, bottom: bIns } = Insets ?? {}
  const bodyProps = setFields({
    lIns,
    tIns,
    rIns,
    bIns,
    anchor: Anchor,
    vert: TextDirection,
    numCol: Columns?.count,
    spcCol: Columns?.spacing,
    textFit: Autofit === undefined ? undefined : new CTextAutofit({ type: Autofit }),
    prstTxWarp: TextArt?.form === undefined ? undefined : new CTextWarp({ prst: TextArt.form }),
  })
  if (Object.keys(bodyProps).length > 0) {
    setBodyProps(shape, Object.assign(getOwnBodyProps(shape)?.copy() ?? new CTextBodyProps(), bodyProps))
  }
  if (TextArt) applyTextArt(shape, TextArt)
  if (Object.keys(bodyProps).length > 0 || TextArt) fitShape(controller, shape)
}

function applyTextArt(shape: Shape, { fill, stroke }: TextArtInfo): void {
  const { textContent: text, props } = shape
  if (!text || (!fill && !stroke)) return
  const painted = fill && fillFromInterface(fill, undefined)
  const outline = stroke && lineFromUiStroke(stroke, undefined, shape.parent?.colorContext)
  const request = {
    ...(painted && (props.isWordShape ? { TextFill: painted } : { Unifill: painted })),
    ...(outline && { TextOutline: outline }),
  }
  applyingToAll(text, () => addToParagraph(text, new CTextPrItem(request)))
}
