import {
  bool,
  double,
  enumeration,
  fieldsFor,
  nested,
  part,
  record,
  string,
  type AnyRecord,
  type Field,
  type FieldRecord,
} from '../../../common/base/records/records'
import { CBullet, compareBullets } from '../../../common/drawing/format/bullets'
import { layered } from '../../../common/drawing/format/field-kinds'
import { CFramePr } from './frame-props'
import { CParagraphIndent, CParagraphSpacing } from './indent-spacing'
import { bodyTextLevel, level, outlineLevel } from './levels'
import { CListRef } from './list-ref'
import { propsChange, type PropsChange } from './review-info'
import { CRunProps } from './run-props'
import { CBorder, CShading, noBorder, shading } from './shading-border-measure'
import { tabStops } from './tab-stops'

/** How the lines of a paragraph, or the rows of a table, stand between left and right. */
export const Jc = { Right: 0, Left: 1, Center: 2, Justify: 3, Distribute: 4 } as const
export type Jc = (typeof Jc)[keyof typeof Jc]

const border = nested(CBorder).default(noBorder)

/** `Between` stands between neighbours whose borders are the same. */
export class CParagraphBorders extends record({
  Between: border,
  Bottom: border,
  Left: border,
  Right: border,
  Top: border,
}) {}

/** What takes every row of `CParagraphProps`, but for those that name it in `notFor`. */
const Format = 'clearing a paragraph of its own formatting, or giving it that of another one'
const Review = 'listing what a tracked change has changed'
const Difference = 'the difference of two records'

/** The formatting of a paragraph. */
export class CParagraphProps extends record({
  /** No space between this paragraph and its neighbours of the same style. */
  ContextualSpacing: bool.default(false),
  Ind: part(CParagraphIndent),
  Jc: enumeration(Jc).default(Jc.Left),
  KeepLines: bool.default(false),
  KeepNext: bool.default(false),
  PageBreakBefore: bool.default(false),
  Spacing: part(CParagraphSpacing),
  Shd: shading.default(new CShading().setDefaults()).notFor(Review),
  Brd: part(CParagraphBorders).notFor(Review),
  WidowControl: bool.default(true),
  Tabs: tabStops.default([]),
  NumPr: layered(CListRef),
  /** The id of a paragraph style. */
  PStyle: string,
  FramePr: layered(CFramePr).notFor(Format, Review),
  ExtraParaValue: outlineLevel.notFor(Format, Review),
  /** In shapes: lies under the properties of the runs. */
  DefaultRunPr: layered(CRunProps).aside.notFor(Format, Review),
  /** In shapes. */
  Bullet: layered(CBullet, compareBullets).aside.notFor(Review, Difference),
  /** In shapes: which of the body's nine level styles holds. */
  Lvl: level.aside.notFor(Format, Review, Difference),
  /** In mm; the document's when unset. */
  DefaultTab: double.aside.notFor(Format, Review, Difference),
  /** In shapes: taken off the multiple of single line spacing. */
  LineSpacingReduction: double.aside.notFor(Format, Review, Difference),
  ExtraParaFlag: bool.default(false).notFor(Format, Review),
  /** Right to left: `Left` and `Right` of the alignment mean the other side. */
  Bidi: bool.default(false).notFor(Format, Review),
  PrChange: propsChange((): AnyRecord => CParagraphProps).aside.notFor(Format, Review, Difference),
}) {
  declare PrChange: PropsChange<CParagraphProps> | undefined

  /** The level of a heading in the document's outline, 0 to 8; undefined for body text. */
  get outlineLevel(): number | undefined {
    return this.ExtraParaValue === bodyTextLevel ? undefined : this.ExtraParaValue
  }

  /** The paragraph's lines are not counted where lines are numbered. */
  get isOutOfLineNumbering(): boolean {
    return this.ExtraParaFlag ?? false
  }

  /** What belongs to shapes alone does not count, nor does a frame. */
  override isEmpty({ ignoreIndentAndTabs = false } = {}): boolean {
    const counted = this.copy()
    counted.FramePr = undefined
    if (ignoreIndentAndTabs) {
      counted.Ind = new CParagraphIndent()
      counted.Tabs = undefined
    }
    return super.isEmpty.call(counted)
  }

  /** What is set here and is not the same in `other`. */
  difference(other: this): CParagraphProps {
    const changed = changedFields(CParagraphProps, this, other, Difference)
    changed.Brd = changedFields(CParagraphBorders, this.Brd, other.Brd)
    return changed
  }

  /** What the tracked change has changed, as reviews list it. */
  trackedChangeDifference(): CParagraphProps {
    if (!this.PrChange) return new CParagraphProps()
    const { before } = this.PrChange
    const changed = changedFields(CParagraphProps, this, before, Review)
    changed.Ind = changedFields(CParagraphIndent, this.Ind, before.Ind)
    changed.Spacing = changedFields(CParagraphSpacing, this.Spacing, before.Spacing)
    return changed
  }
}

/** The fields that come and go when a paragraph is cleared, or gets the formatting of another one. */
export const formattingFields = fieldsFor(CParagraphProps, Format)

/** The fields of `given` whose values are not those of `other`; of all, or of those that an operation takes. */
function changedFields<Record extends FieldRecord>(
  type: { new (): Record; readonly fields: readonly Field[] },
  given: Readonly<Record>,
  other: Readonly<Record>,
  operation = '',
): Record {
  const changed = new type()
  for (const { kind, get, set } of fieldsFor(type, operation)) {
    const value = get(given)
    const before = get(other)
    const isSame = typeof value === 'object' && typeof before === 'object' && kind.isSame(value, before)
    if (value !== before && !isSame) set(changed, value)
  }
  return changed
}
