import type { IsTarget } from '../../common/base/history/zyl-dfh'
import { recordedFields } from '../../common/base/records/recorded-fields'
import { bool, enumeration, int32, nested, part, record, string } from '../../common/base/records/records'
import { CTextListStyle } from '../../word/text/styles/text-list-style'
import type { CPresentation } from './presentation'
import { CShowPr } from './show-properties'
import { Conformance, SlideSizeType } from './slide-codes'
import { SlideDFH } from './slide-dfh'

/** Slide size in EMU. */
export class CSlideSize extends record({ cx: int32, cy: int32, type: enumeration(SlideSizeType) }) {}

/** Properties of a whole presentation. */
export class CPresentationProps extends record({
  autoCompressPictures: bool,
  bookmarkIdSeed: int32,
  compatMode: bool,
  conformance: enumeration(Conformance),
  embedTrueTypeFonts: bool,
  /** Number of the first slide, or 1 if it is not set. */
  firstSlideNum: int32,
  removePersonalInfoOnSave: bool,
  rtl: bool,
  saveSubsetFonts: bool,
  serverZoom: int32,
  /** Whether slides with the title layout get a date, footer, header and slide number. */
  showSpecialPlsOnTitleSld: bool.default(true),
  strictFirstAndLastChars: bool,
  sldSz: part(CSlideSize),
  showPr: nested(CShowPr),
  /**
   * Default text style. The text styles of masters override it in placeholders and tables, while it overrides them in
   * other shapes.
   */
  defaultTextStyle: nested(CTextListStyle),
  /** ID of the style for new tables. */
  defaultTableStyle: string,
}) {}

const isTarget: IsTarget = object => 'slideMasters' in object

/** Setters for the properties of a presentation, with undo. */
export const presentationFields = recordedFields(
  CPresentationProps,
  {
    isTarget,
    get: (presentation: CPresentation) => presentation.props,
    put(presentation, props: Readonly<CPresentationProps>) {
      presentation.props = props
    },
  },
  {
    firstSlideNum: [SlideDFH.FirstSlideNumber, presentation => presentation.onNumbersChanged()],
    showSpecialPlsOnTitleSld: SlideDFH.SpecialPlaceholders,
    sldSz: [SlideDFH.SlideSize, presentation => presentation.onSizeChanged()],
    showPr: SlideDFH.ShowProps,
    defaultTextStyle: [SlideDFH.DefaultTextStyle, presentation => presentation.onTextStyleChanged()],
    defaultTableStyle: SlideDFH.DefaultTableStyle,
  },
)
