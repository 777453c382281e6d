import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import type { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CTextStyles } from './page-props'

const { body, ctrTitle, dt, ftr, hdr, obj, sldImg, sldNum, subTitle, title } = PlaceholderType

/** Date, footer, header, number and the picture of a slide follow only their like. */
const ownKinds: ReadonlySet<PlaceholderType> = new Set([dt, ftr, hdr, sldNum, sldImg])

const textKinds: ReadonlySet<PlaceholderType> = new Set([title, subTitle, body, obj])

/** Undefined for drawings that are no placeholders. */
export function placeholderOf({ props }: GraphicObjectBase): Readonly<CPlaceholder> | undefined {
  return props.nonVisual.nvPr.ph
}

type Typed = Pick<Readonly<CPlaceholder>, 'type'>

/** What belongs into a placeholder: titles are alike wherever they stand, and without a type it is for anything. */
export function kindOf({ type = obj }: Typed): PlaceholderType {
  return type === ctrTitle ? title : type
}

/** In the margins: they come and go with the settings for header and footer. */
export function isMarginal(placeholder: Typed): boolean {
  const kind = kindOf(placeholder)
  return kind !== sldImg && ownKinds.has(kind)
}

export function isTitle(placeholder: Typed): boolean {
  return kindOf(placeholder) === title
}

/** Neither a title nor one of those that follow only their like. */
export function isBody(placeholder: Typed): boolean {
  const kind = kindOf(placeholder)
  return kind !== title && !ownKinds.has(kind)
}

/** People write into it, whatever else it may be filled with. */
export function isForText(placeholder: Typed): boolean {
  return textKinds.has(kindOf(placeholder))
}

interface Found {
  readonly drawing: GraphicObjectBase
  readonly placeholder: Readonly<CPlaceholder>
}

function placeholdersAmong(drawings: readonly GraphicObjectBase[]): readonly Found[] {
  return drawings.flatMap(drawing => {
    const placeholder = placeholderOf(drawing)
    return placeholder ? [{ drawing, placeholder }] : []
  })
}

/** No other body stands beside the drawing. */
export function hasSingleBody(drawings: readonly GraphicObjectBase[], drawing: GraphicObjectBase): boolean {
  return placeholdersAmong(drawings).every(found => found.drawing === drawing || !isBody(found.placeholder))
}

/**
 * The placeholder of a layout that one of a slide follows: with the same number and kind, or of the same kind, or, for the only
 * body of the slide, the only one here.
 */
export function findOnLayout(
  drawings: readonly GraphicObjectBase[],
  wanted: Readonly<CPlaceholder>,
  isSingleBody: boolean,
): GraphicObjectBase | undefined {
  const all = placeholdersAmong(drawings)
  const alike = all.filter(({ placeholder }) => kindOf(placeholder) === kindOf(wanted))
  const found = alike.find(({ placeholder }) => placeholder.idx === wanted.idx) ?? alike[0]
  if (found || !isSingleBody || !isBody(wanted)) return found?.drawing
  const bodies = all.filter(({ placeholder }) => isBody(placeholder))
  return bodies.length === 1 ? bodies[0]?.drawing : undefined
}

/** That of a master: titles follow the title, those in the margins their like, everything else the body. */
export function findOnMaster(
  drawings: readonly GraphicObjectBase[],
  wanted: Readonly<CPlaceholder>,
): GraphicObjectBase | undefined {
  const kind = isBody(wanted) ? body : kindOf(wanted)
  return placeholdersAmong(drawings).find(({ placeholder }) => kindOf(placeholder) === kind)?.drawing
}

/** Which of a master's text styles holds in placeholders of that type, or in other shapes. */
export function textStyleOf(type: PlaceholderType | undefined): keyof typeof CTextStyles.rows {
  if (type === title || type === ctrTitle) return 'titleStyle'
  return type === undefined || ownKinds.has(type) ? 'otherStyle' : 'bodyStyle'
}
