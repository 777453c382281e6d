/**
 * JSON formats that text, paragraphs, tables and pages share: colours, shadings, borders, widths and tracked changes.
 */
import { enumeration, type FieldRecord, type Kind } from '../../base/records/records'
import { CDocColor } from '../../../word/text/props/doc-color'
import { c_oZylRevisionsMove, CReviewInfo, type PropsChange, ReviewType } from '../../../word/text/props/review-info'
import {
  BorderValue,
  CBorder,
  CShading,
  CTableMeasure,
  MeasureType,
  ShadingKind,
} from '../../../word/text/props/shading-border-measure'
import { fill } from '../fills'
import {
  deferred,
  eighthsOfPoint,
  inUnits,
  isObject,
  jsonObject,
  jsonValue,
  points,
  twips,
  type JsonObject,
} from '../json-forms'
import { operations } from '../operations'
import { styleRef } from '../style-references'

export const docColor = jsonObject(CDocColor, { r: 'r', g: 'g', b: 'b', Auto: 'auto' })

export const shading: JsonObject<CShading> = jsonObject(CShading, {
  Value: ['val', enumeration(ShadingKind)],
  Color: ['color', docColor],
  Fill: ['fill', docColor],
  FillRef: ['fillRef', styleRef],
  ThemeColor: ['themeColor', fill],
  ThemeFill: ['themeFill', fill],
  Unifill: ['uniFill', fill],
})

/**
 * The member names passed to `enumeration` are the names in JSON, so the constants are renamed to
 * these here.
 */
const { None: none, Single: single } = BorderValue

export const border = jsonObject(CBorder, {
  Value: ['val', enumeration({ none, single })],
  Color: ['color', docColor],
  Unifill: ['fill', fill],
  Size: ['sz', eighthsOfPoint],
  Space: ['space', points],
})

/**
 * In memory, an absolute width is in millimetres, while JSON uses the name and unit `dxa`, a
 * twentieth of a point.
 */
const { Auto: auto, Mm: dxa, Nil: nil, Pct: pct } = MeasureType
const measureType = enumeration({ auto, dxa, nil, pct })
const fiftiethsOfPercent = inUnits(50)
/**
 * Only percentages have a unit of their own. A missing type counts as a length in twips, like
 * `auto` and `nil`.
 */
const unitOf = (type: MeasureType | undefined): Kind<number> => (type === pct ? fiftiethsOfPercent : twips)

/** A width in a table. Its type determines the unit. */
export const measure: Kind<CTableMeasure> = jsonValue<CTableMeasure>(
  ({ Type, W }) => ({
    type: Type === undefined ? undefined : measureType.toPlain(Type),
    w: W === undefined ? undefined : unitOf(Type).toPlain(W),
  }),
  plain => {
    // The type has to be read before the number, because the number can't be converted without it.
    // A value that isn't an object gives no width at all, but an object without a known type still
    // gives one.
    if (!isObject(plain)) return undefined
    const Type = measureType.fromPlain(plain.type)
    return new CTableMeasure({ Type, W: unitOf(Type).fromPlain(plain.w) })
  },
)

// Tracked changes

const { NoMove: noMove, MoveTo: moveTo, MoveFrom: moveFrom } = c_oZylRevisionsMove
const { Common, Added, Removed } = ReviewType
/**
 * Written as `prevType` if a change has no earlier type. It isn't one of the three names that
 * `storedInfo` knows.
 */
const noEarlierType = -1

/**
 * `PrevInfo` contains the same format again. `reviewInfo` is declared further down and uses this
 * constant, so it can only be looked up when a change is converted, not while this object is
 * created.
 */
const storedInfo = jsonObject(CReviewInfo, {
  UserId: 'userId',
  UserName: 'author',
  DateTime: 'date',
  MoveType: ['moveType', enumeration({ noMove, moveTo, moveFrom })],
  // Written with the names for moves.
  PrevType: ['prevType', enumeration({ noMove: Common, moveTo: Added, moveFrom: Removed })],
  PrevInfo: ['prevInfo', deferred(() => reviewInfo)],
  // Written as `reviewType` of the changed object.
  Type: false,
})

/**
 * The default has to come before the spread members, so that an earlier type that was stored
 * replaces it.
 */
export const reviewInfo: Kind<CReviewInfo> = jsonValue<CReviewInfo>(
  info => ({ prevType: noEarlierType, ...storedInfo.toPlain(info) }),
  plain => storedInfo.fromPlain(plain),
)

export const reviewType = enumeration({ added: Added, removed: Removed })

/**
 * Returns the members that describe how text, a row or a paragraph mark was added or removed. They are added to the
 * object's own members.
 */
export function writeReview(info: Readonly<CReviewInfo> | undefined): object {
  // A missing or zero type means that nothing is tracked. The result is then an empty object,
  // which callers can spread without adding members.
  const { Type: type } = info ?? {}
  return info && type ? { reviewType: reviewType.toPlain(type), reviewInfo: reviewInfo.toPlain(info) } : {}
}

export function readReview(plain: { readonly [name: string]: unknown }): Readonly<CReviewInfo> | undefined {
  // The type decides whether there is a change at all: `reviewInfo` without a known `reviewType`
  // is ignored, while a type without `reviewInfo` gives a change without author and date.
  const type = reviewType.fromPlain(plain.reviewType)
  if (!type) return undefined
  const info = reviewInfo.fromPlain(plain.reviewInfo) ?? new CReviewInfo()
  // `storedInfo` leaves out the type, so it is filled in from the outer object, before the info is
  // shared as read-only.
  info.Type = type
  return info.share()
}

/** A tracked change of formatting, written as the properties before the change together with its author. */
export function propsChange(form: () => Kind<FieldRecord>): Kind<PropsChange<FieldRecord>> {
  // The format comes as a function because callers such as `tblPr` contain their own change. Their
  // constant has no value yet when this is called.
  const props = deferred(form)
  return jsonValue<PropsChange<FieldRecord>>(
    ({ before, info }) => {
      const plain = props.toPlain(before)
      // The author is put next to the earlier properties, not around them, so both are read from
      // the same object again.
      return isObject(plain) ? { ...plain, reviewInfo: reviewInfo.toPlain(info) } : undefined
    },
    plain => {
      const before = props.fromPlain(plain)
      // Without readable earlier properties, there is nothing to go back to, and the change is
      // dropped. A missing author only leaves the info empty.
      if (!before || !isObject(plain)) return undefined
      return { before, info: reviewInfo.fromPlain(plain.reviewInfo) ?? new CReviewInfo() }
    },
  )
}

export const [writeShading, readShading] = operations(shading)
export const [writeReviewInfo, readReviewInfo] = operations(reviewInfo)
