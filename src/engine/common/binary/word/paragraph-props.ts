import { type Form, propertyList, recordsOf } from '../../base/records/forms'
import { bool, converted, double, enumeration, int32, type Kind, record } from '../../base/records/records'
import { CParagraphIndent, CParagraphSpacing, LineRule } from '../../../word/text/props/indent-spacing'
import { CListRef } from '../../../word/text/props/list-ref'
import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CTabStop } from '../../../word/text/props/tab-stops'
import { storedBullet } from '../drawing/text-records'
import { paragraphBorders } from './border-records'
import { storedShading } from './color-records'
import { storedFrame } from './frame-records'
import {
  IndentProperty,
  ListRefProperty,
  ParagraphProperty,
  ReviewRecord,
  SpacingProperty,
  TabStopProperty,
  TabStopRecord,
} from './record-numbers'
import { trackedChange } from './review-info'
import { storedRunProps } from './run-props'
import { twips, twipsPerMillimetre } from './stored-lengths'

/** Stored value of single line spacing. */
const lineUnits = 240

/**
 * Line and paragraph spacing in files. The last three fields are those of older files, in millimetres or as a multiple
 * of single spacing.
 */
class CStoredSpacing extends record({
  /** Line spacing, in a unit that depends on `LineRule`. The rule can follow later in the file. */
  LineValue: int32,
  LineRule: enumeration(LineRule),
  BeforeAuto: bool,
  BeforeTwips: twips,
  AfterAuto: bool,
  AfterTwips: twips,
  Line: double,
  Before: double,
  After: double,
}) {}

export const storedSpacing: Kind<CParagraphSpacing> = converted<CParagraphSpacing, CStoredSpacing>(
  propertyList(CStoredSpacing, SpacingProperty),
  ({ Line, LineRule: rule, Before, BeforeAutoSpacing, After, AfterAutoSpacing }) =>
    new CStoredSpacing({
      LineValue: Line === undefined ? undefined : Math.round(Line * lineFactor(rule)),
      LineRule: rule,
      BeforeAuto: BeforeAutoSpacing,
      BeforeTwips: Before,
      AfterAuto: AfterAutoSpacing,
      AfterTwips: After,
    }),
  ({ LineValue, LineRule: rule, BeforeAuto, BeforeTwips, AfterAuto, AfterTwips, Line, Before, After }) =>
    new CParagraphSpacing({
      Line: LineValue === undefined ? Line : LineValue / lineFactor(rule),
      LineRule: rule,
      Before: BeforeTwips ?? Before,
      BeforeAutoSpacing: BeforeAuto,
      After: AfterTwips ?? After,
      AfterAutoSpacing: AfterAuto,
    }),
)

function lineFactor(rule: LineRule | undefined): number {
  return rule === LineRule.AtLeast || rule === LineRule.Exact ? twipsPerMillimetre : lineUnits
}

/** File format of a list's id. It is a number in files. 0 means no list. */
const listNumber: Kind<string> = converted(int32, Number, String)

/** File format of the formatting of paragraphs. Styles and lists are stored with their ids in the file. */
export const storedParagraphProps: Form<CParagraphProps> = propertyList(CParagraphProps, {
  ContextualSpacing: ParagraphProperty.ContextualSpacing,
  Ind: [ParagraphProperty.Ind, propertyList(CParagraphIndent, IndentProperty)],
  Jc: ParagraphProperty.Jc,
  KeepLines: ParagraphProperty.KeepLines,
  KeepNext: ParagraphProperty.KeepNext,
  PageBreakBefore: ParagraphProperty.PageBreakBefore,
  Spacing: [ParagraphProperty.Spacing, storedSpacing],
  Shd: [ParagraphProperty.Shd, storedShading],
  Brd: [ParagraphProperty.Brd, paragraphBorders],
  WidowControl: ParagraphProperty.WidowControl,
  Tabs: [ParagraphProperty.Tabs, recordsOf(TabStopRecord.Stop, propertyList(CTabStop, TabStopProperty))],
  NumPr: [
    ParagraphProperty.NumPr,
    propertyList(CListRef, { NumId: [ListRefProperty.NumId, listNumber], Lvl: ListRefProperty.Lvl }),
  ],
  PStyle: ParagraphProperty.PStyle,
  FramePr: [ParagraphProperty.FramePr, storedFrame],
  ExtraParaValue: ParagraphProperty.OutlineLevel,
  DefaultRunPr: [ParagraphProperty.DefaultRunPr, storedRunProps],
  Bullet: [ParagraphProperty.Bullet, storedBullet],
  Lvl: ParagraphProperty.Lvl,
  DefaultTab: ParagraphProperty.DefaultTab,
  LineSpacingReduction: ParagraphProperty.LineSpacingReduction,
  ExtraParaFlag: ParagraphProperty.SuppressLineNumbers,
  Bidi: ParagraphProperty.Bidi,
  PrChange: [ParagraphProperty.PrChange, trackedChange(ReviewRecord.ParaProps, () => storedParagraphProps)],
})
