import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import type { TextHolder } from '../../common/drawing/objects/drawing-parent'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { placeholderChain } from '../../common/drawing/shape-text/placeholder-chain'
import { isTextEmpty } from '../../word/blocks/text-queries'
import type { CTextStyles } from './page-props'

const { body, ctrTitle, dt, ftr, hdr, obj, sldImg, sldNum, subTitle, title } = PlaceholderType

/** Types that only match the same type in a layout or master. */
const ownKinds: ReadonlySet<PlaceholderType> = new Set([dt, ftr, hdr, sldNum, sldImg])

const textKinds: ReadonlySet<PlaceholderType> = new Set([title, subTitle, body, obj])

/** Returns the placeholder data of a drawing, or undefined if it is not a placeholder. */
export function placeholderOf({ props }: GraphicObjectBase): Readonly<CPlaceholder> | undefined {
  return props.nonVisual.nvPr.ph
}

type Typed = Pick<Readonly<CPlaceholder>, 'type'>

/**
 * Returns the type of content that a placeholder takes. Centred titles count as titles, and a missing type as "any
 * content".
 */
export function kindOf({ type = obj }: Typed): PlaceholderType {
  return type === ctrTitle ? title : type
}

/**
 * Whether a placeholder is a date, footer, header or slide number, which the header and footer settings add and remove.
 */
export function isMarginal(placeholder: Typed): boolean {
  const kind = kindOf(placeholder)
  return kind !== sldImg && ownKinds.has(kind)
}

export function isTitle(placeholder: Typed): boolean {
  return kindOf(placeholder) === title
}

/** Whether a placeholder is for content, so neither a title nor one of the `ownKinds`. */
export function isBody(placeholder: Typed): boolean {
  const kind = kindOf(placeholder)
  return kind !== title && !ownKinds.has(kind)
}

/** Whether text can be typed into a placeholder, even if it also takes other content. */
export function isForText(placeholder: Typed): boolean {
  return textKinds.has(kindOf(placeholder))
}

/** Whether a drawing is a shape without text, as an empty placeholder is. */
export function isEmptyShape(drawing: GraphicObjectBase): drawing is Shape {
  return (
    drawing instanceof Shape && drawing.kind === 'shape' && (!drawing.textContent || isTextEmpty(drawing.textContent))
  )
}

/** A drawing that is a placeholder, with its placeholder record. */
export interface PlaceholderDrawing<Drawing extends GraphicObjectBase = GraphicObjectBase> {
  readonly drawing: Drawing
  readonly placeholder: Readonly<CPlaceholder>
}

export function placeholdersAmong(drawings: readonly GraphicObjectBase[]): readonly PlaceholderDrawing[] {
  return drawings.flatMap(drawing => {
    const placeholder = placeholderOf(drawing)
    return placeholder ? [{ drawing, placeholder }] : []
  })
}

/** Returns the drawings that are in a place of their layout. `place` is the layout's placeholder. */
export function drawingsInPlace(drawings: readonly GraphicObjectBase[], place: GraphicObjectBase): GraphicObjectBase[] {
  return drawings.filter(drawing => placeholderChain(drawing)[0] === place)
}

/** Whether no other drawing is a body placeholder. */
export function hasSingleBody(drawings: readonly GraphicObjectBase[], drawing: GraphicObjectBase): boolean {
  return placeholdersAmong(drawings).every(found => found.drawing === drawing || !isBody(found.placeholder))
}

/**
 * Returns the placeholder of a layout for one of a slide. It has the same type and index, or else the same type. The
 * only body placeholder of a slide also matches the only one of the layout. Returns undefined if there is none.
 */
export function findOnLayout(
  drawings: readonly GraphicObjectBase[],
  soughtPlaceholder: Readonly<CPlaceholder>,
  isSingleBody: boolean,
): GraphicObjectBase | undefined {
  const all = placeholdersAmong(drawings)
  const alike = all.filter(({ placeholder }) => kindOf(placeholder) === kindOf(soughtPlaceholder))
  const found = alike.find(({ placeholder }) => placeholder.idx === soughtPlaceholder.idx) ?? alike[0]
  if (found || !isSingleBody || !isBody(soughtPlaceholder)) return found?.drawing
  const bodies = all.filter(({ placeholder }) => isBody(placeholder))
  return bodies.length === 1 ? bodies[0]?.drawing : undefined
}

/**
 * Returns the placeholder of a master for one of a layout or slide. All body placeholders match the body of the master,
 * and others match their own type. Returns undefined if there is none.
 */
export function findOnMaster(
  drawings: readonly GraphicObjectBase[],
  soughtPlaceholder: Readonly<CPlaceholder>,
): GraphicObjectBase | undefined {
  const kind = isBody(soughtPlaceholder) ? body : kindOf(soughtPlaceholder)
  return placeholdersAmong(drawings).find(({ placeholder }) => kindOf(placeholder) === kind)?.drawing
}

/** Returns which text style of a master applies to a kind of drawing. */
export function textStyleOf(holder: TextHolder): keyof typeof CTextStyles.rows {
  if (holder === title || holder === ctrTitle) return 'titleStyle'
  return typeof holder === 'string' || ownKinds.has(holder) ? 'otherStyle' : 'bodyStyle'
}
