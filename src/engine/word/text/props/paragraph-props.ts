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

/** Horizontal alignment of a paragraph's lines or a table's rows. */
export const Jc = { Right: 0, Left: 1, Center: 2, Justify: 3, Distribute: 4 } as const
export type Jc = (typeof Jc)[keyof typeof Jc]

const border = nested(CBorder).default(noBorder)

/** Borders of a paragraph. `Between` is the border between neighbouring paragraphs that have the same borders. */
export class CParagraphBorders extends record({
  Between: border,
  Bottom: border,
  Left: border,
  Right: border,
  Top: border,
}) {}

/** Name of an operation that uses all fields of `CParagraphProps`, except those that exclude it with `notFor`. */
const Format = 'clearing a paragraph of its own formatting, or giving it that of another one'
const Review = 'listing what a tracked change has changed'
const Difference = 'the difference of two records'

/** The formatting of a paragraph. */
export class CParagraphProps extends record({
  /** Whether there is no space between this paragraph and neighbours of the same style. */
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
  /** Id of the paragraph style. */
  PStyle: string,
  FramePr: layered(CFramePr).notFor(Format, Review),
  ExtraParaValue: outlineLevel.notFor(Format, Review),
  /** In shapes, the formatting of text that has none of its own. */
  DefaultRunPr: layered(CRunProps).aside.notFor(Format, Review),
  /** In shapes, the bullet of the paragraph. */
  Bullet: layered(CBullet, compareBullets).aside.notFor(Review, Difference),
  /** In shapes, the index (0 to 8) of the level style that applies. */
  Lvl: level.aside.notFor(Format, Review, Difference),
  /** Distance between default tab stops, in mm. If undefined, that of the document applies. */
  DefaultTab: double.aside.notFor(Format, Review, Difference),
  /** In shapes, the reduction of the line spacing, as a fraction of single spacing. */
  LineSpacingReduction: double.aside.notFor(Format, Review, Difference),
  ExtraParaFlag: bool.default(false).notFor(Format, Review),
  /** Whether the text runs from right to left. The alignments `Left` and `Right` are then swapped. */
  Bidi: bool.default(false).notFor(Format, Review),
  PrChange: propsChange((): AnyRecord => CParagraphProps).aside.notFor(Format, Review, Difference),
}) {
  declare PrChange: PropsChange<CParagraphProps> | undefined

  /** Level of a heading in the document's outline, 0 to 8, or undefined for body text. */
  get outlineLevel(): number | undefined {
    return this.ExtraParaValue === bodyTextLevel ? undefined : this.ExtraParaValue
  }

  /** Whether the paragraph's lines are not counted when lines are numbered. */
  get isOutOfLineNumbering(): boolean {
    return this.ExtraParaFlag ?? false
  }

  /** Whether no formatting is set. Frames and fields marked "aside", such as tracked changes, are ignored. */
  override isEmpty({ ignoreIndentAndTabs = false } = {}): boolean {
    const counted = this.copy()
    counted.FramePr = undefined
    if (ignoreIndentAndTabs) {
      counted.Ind = new CParagraphIndent()
      counted.Tabs = undefined
    }
    return super.isEmpty.call(counted)
  }

  /** Returns the properties that are set here and differ from those of `other`. */
  difference(other: this): CParagraphProps {
    const changed = changedFields(CParagraphProps, this, other, Difference)
    changed.Brd = changedFields(CParagraphBorders, this.Brd, other.Brd)
    return changed
  }

  /** Returns the properties that the tracked change has changed, as reviews list them. */
  trackedChangeDifference(): CParagraphProps {
    if (!this.PrChange) return new CParagraphProps()
    const { before } = this.PrChange
    const changed = changedFields(CParagraphProps, this, before, Review)
    changed.Ind = changedFields(CParagraphIndent, this.Ind, before.Ind)
    changed.Spacing = changedFields(CParagraphSpacing, this.Spacing, before.Spacing)
    return changed
  }
}

/** Fields that are replaced when a paragraph is cleared or gets the formatting of another one. */
export const formattingFields = fieldsFor(CParagraphProps, Format)

/**
 * Returns the fields of `record` whose values differ from those of `other`. With `operation`, only its fields are
 * compared.
 */
function changedFields<Record extends FieldRecord>(
  type: { new (): Record; readonly fields: readonly Field[] },
  record: Readonly<Record>,
  other: Readonly<Record>,
  operation = '',
): Record {
  const changed = new type()
  for (const { kind, get, set } of fieldsFor(type, operation)) {
    const value = get(record)
    const before = get(other)
    const isSame = typeof value === 'object' && typeof before === 'object' && kind.isSame(value, before)
    if (value !== before && !isSame) set(changed, value)
  }
  return changed
}
