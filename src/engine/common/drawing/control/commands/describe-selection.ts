import type { Point } from '../../../graphics/matrix-2d'
import { noFill } from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { zyl_CStroke } from '../../format/stroke-conversion'
import { CTextBodyProps } from '../../format/text-body-properties'
import { getBodyProps } from '../../shape-text/body-props'
import { getLock } from '../../objects/drawing-locks'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { editedLookOf } from '../../objects/shape/edited-look'
import { getPictureFill } from '../../objects/picture/image-ids'
import { Shape } from '../../objects/shape/shape'
import { leavesOf } from '../../objects/shape/shape-group'
import type { GraphicObjectsController } from '../controller'
import { zyl_CImgProperty, zyl_CShapeProperty, type CSelectedObjectInfo } from './interface-records'
import { getSelectedDrawings, isObjectProtected } from '../selection/selection'
import { createUiShapeProperties } from './shape-interface-properties'

/** Description of selected drawings for the user interface. */
export type DescribedDrawings = Extract<CSelectedObjectInfo, { readonly kind: 'image' | 'shape' | 'chart' }>

/**
 * Returns the common properties of the selected drawings, or undefined if none is selected. Properties that differ are
 * undefined.
 */
export function describeSelection(controller: GraphicObjectsController): DescribedDrawings | undefined {
  const drawings = getSelectedDrawings(controller)
  const [value, ...others] = drawings.map(describeDrawing)
  if (!value) return undefined
  for (const other of others) keepCommon(value, other)
  const isProtected = isObjectProtected(controller)
  if (isProtected) value.Locked = true
  if (isProtected && value.ShapeProperties) value.ShapeProperties.Locked = true
  const isAll = (...kinds: readonly string[]): boolean => drawings.every(({ kind }) => kinds.includes(kind))
  const arePictures =
    isAll('picture', 'embeddedObject') || drawings.every(drawing => drawing.group?.isPicturePlace(drawing))
  return { kind: isAll('chart') ? 'chart' : arePictures ? 'image' : 'shape', value }
}

/**
 * Returns where the drawing's upper left corner would be on the page if it wasn't rotated. Also correct for members of
 * groups.
 */
export function getPosition({ transform, extX, extY }: GraphicObjectBase): Point {
  const [middleX, middleY] = [extX / 2, extY / 2]
  return { x: transform.mapX(middleX, middleY) - middleX, y: transform.mapY(middleX, middleY) - middleY }
}

/** Returns position, size and names of a drawing, as used in all its property records. */
export function describeFrame(drawing: GraphicObjectBase) {
  const { extX, extY, rot, props, lock } = drawing
  const { name, title, descr } = props.nonVisual.cNvPr
  return {
    Width: extX,
    Height: extY,
    Rotation: rot,
    Position: getPosition(drawing),
    LockAspect: getLock(drawing, 'noChangeAspect') === true,
    Name: name,
    Title: title,
    Description: descr,
    Locked: lock === 'other',
  }
}

function describeDrawing(drawing: GraphicObjectBase): zyl_CImgProperty {
  const [look, ...others] = leavesOf(drawing).map(describeLook)
  if (look) for (const other of others) keepCommon(look, other)
  return Object.assign(new zyl_CImgProperty(), {
    ...describeFrame(drawing),
    IsSlicer: drawing.kind === 'slicer' || undefined,
    ImageUrl: drawing.kind === 'shape' ? undefined : getPictureFill(drawing)?.rasterImageId,
    ShapeProperties: look && Object.assign(look, describeFrame(drawing)),
  })
}

const hidden = new CLineSpec({ fill: noFill() }).share()
const bodyDefaults = new CTextBodyProps().setDefaults().share()

/**
 * Returns colours, outline and text frame of one drawing. The colours are those of a selected part, if there is one.
 */
export function describeLook(drawing: GraphicObjectBase): zyl_CShapeProperty {
  const { kind, parent } = drawing
  const { brush, pen } = editedLookOf(drawing)
  const look = {
    type: drawing.getGeometry()?.preset,
    fill: brush,
    // Lines without a colour are invisible, but can have a width.
    stroke: pen?.fill?.fill ? pen : (pen?.copy().merge(hidden) ?? hidden),
    canChangeArrows: kind === 'connector',
    isPicture: kind === 'picture',
    hasFixedForm: kind === 'control' || kind === 'connector',
  }
  const context = parent?.colorContext
  if (!(drawing instanceof Shape)) return createUiShapeProperties(look, context)
  const { lIns, tIns, rIns, bIns, anchor, vert, numCol, spcCol, textFit, prstTxWarp } = bodyDefaults
    .copy()
    .merge(getBodyProps(drawing))
  const ofText = {
    insets: { left: lIns, top: tIns, right: rIns, bottom: bIns },
    anchor,
    vert,
    autofit: textFit?.type,
    columnNumber: numCol ?? 1,
    columnSpacing: spcCol,
    textArt: { form: prstTxWarp?.prst },
  }
  return createUiShapeProperties({ ...look, ...ofText }, context)
}

const isNested = (value: unknown): value is zyl_CShapeProperty | zyl_CStroke =>
  value instanceof zyl_CShapeProperty || value instanceof zyl_CStroke

/** Clears the fields of `record` that differ in `other`. Nested shape properties and lines keep their common fields. */
function keepCommon(record: object, other: object): void {
  for (const name of Object.keys(record)) {
    const [value, otherValue]: unknown[] = [Reflect.get(record, name), Reflect.get(other, name)]
    if (isNested(value) && isNested(otherValue)) keepCommon(value, otherValue)
    else if (!isSame(value, otherValue)) Reflect.set(record, name, undefined)
  }
}

/** Whether two values are equal at all depths. Numbers may differ by rounding errors. */
function isSame(a: unknown, b: unknown): boolean {
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) < sameNumber || Object.is(a, b)
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return a === b
  const names = Object.keys(a)
  return (
    names.length === Object.keys(b).length && names.every(name => isSame(Reflect.get(a, name), Reflect.get(b, name)))
  )
}

/** Returns the fields of `record` that differ from `shown`. */
export function changesOf<Wanted extends object>(record: Wanted, shown: object): Partial<Wanted> {
  const changes = Object.entries(record).filter(([name, value]) => !isShown(value, Reflect.get(shown, name)))
  return Object.fromEntries(changes) as Partial<Wanted>
}

/** Whether a wanted value equals the shown one. Undefined values are ignored, also in nested records. */
function isShown(value: unknown, shown: unknown): boolean {
  if (value === undefined) return true
  if (typeof value !== 'object' || typeof shown !== 'object' || value === null || shown === null) {
    return isSame(value, shown)
  }
  return Object.entries(value).every(([name, value]) => isShown(value, Reflect.get(shown, name)))
}

/** Difference below which two numbers count as equal. */
const sameNumber = 1e-6
