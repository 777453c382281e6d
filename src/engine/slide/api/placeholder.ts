import { PlaceholderType } from '../../common/base/constants/drawing-codes'
import { CPlaceholder } from '../../common/drawing/format/non-visual-properties'
import { nonVisualFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { ApiObject, choiceOf, asNumber, textOr } from '../../word/api/api-object'
import { placeholderOf } from '../model/placeholders'
import type { SlidePage } from '../model/slide-page'

const { body, chart, clipArt, ctrTitle, dgm, dt, ftr, hdr, media, obj, pic, sldImg, sldNum, subTitle, tbl, title } =
  PlaceholderType

const types = {
  body,
  chart,
  clipArt,
  ctrTitle,
  diagram: dgm,
  date: dt,
  footer: ftr,
  header: hdr,
  media,
  object: obj,
  picture: pic,
  sldImage: sldImg,
  sldNumber: sldNum,
  subTitle,
  table: tbl,
  title,
}

export class ApiPlaceholder extends ApiObject<Readonly<CPlaceholder>> {
  protected readonly kindName = 'placeholder'

  GetType(): string {
    const { type } = this.element
    return Object.entries(types).find(([, code]) => code === type)?.[0] ?? 'unknown'
  }
}

/** Creates a placeholder. An unknown `type` becomes "body". */
export function createPlaceholder(type?: unknown, index?: unknown): ApiPlaceholder {
  const number = asNumber(index)
  const idx = number === undefined ? textOr(index, '') || undefined : String(number)
  return new ApiPlaceholder(new CPlaceholder({ type: choiceOf(types, type) ?? body, idx }).share())
}

/**
 * Turns the drawing into a placeholder, so that it takes its position from the matching one in the layout. Must be
 * called within an undo step. Returns false if `placeholder` was not created by `createPlaceholder`.
 */
export function setPlaceholder(drawing: GraphicObjectBase, placeholder: unknown): boolean {
  if (!(placeholder instanceof ApiPlaceholder)) return false
  putPlaceholder(drawing, placeholder.element)
  const { parent } = drawing
  if (isPage(parent) && parent.drawings.includes(drawing)) fillIndices(parent, placeholder.element)
  return true
}

function putPlaceholder(drawing: GraphicObjectBase, ph: Readonly<CPlaceholder>): void {
  const props = drawing.props.nonVisual.nvPr.copy()
  props.ph = ph
  nonVisualFields.nvPr.set(drawing, props)
}

function isPage(parent: object | undefined): parent is SlidePage {
  return parent !== undefined && 'drawings' in parent && 'slideComments' in parent
}

/**
 * Gives an index to each placeholder of the given type that has none. Indexes tell the placeholders of one type apart.
 */
function fillIndices({ drawings }: SlidePage, { type }: Readonly<CPlaceholder>): void {
  const alike = drawings.filter(drawing => placeholderOf(drawing)?.type === type)
  const numbers = alike.map(drawing => Number(placeholderOf(drawing)?.idx ?? 0))
  let highest = Math.max(0, ...numbers.filter(Number.isFinite))
  for (const drawing of alike) {
    const placeholder = placeholderOf(drawing)
    if (!placeholder || placeholder.idx !== undefined) continue
    const next = placeholder.copy()
    next.idx = String(++highest)
    putPlaceholder(drawing, next.share())
  }
}
