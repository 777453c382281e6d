import type { IsTarget } from '../../common/base/history/zyl-dfh'
import { recordedFields } from '../../common/base/records/recorded-fields'
import { bool, enumeration, int32, nested, part, record, string } from '../../common/base/records/records'
import { CTextListStyle } from '../../word/text/styles/text-list-style'
import type { CPresentation } from './presentation'
import { CShowPr } from './show-properties'
import { Conformance, SlideSizeType } from './slide-codes'
import { SlideDFH } from './slide-dfh'

/** In EMU. */
export class CSlideSize extends record({ cx: int32, cy: int32, type: enumeration(SlideSizeType) }) {}

/** What a presentation holds as a whole. */
export class CPresentationProps extends record({
  autoCompressPictures: bool,
  bookmarkIdSeed: int32,
  compatMode: bool,
  conformance: enumeration(Conformance),
  embedTrueTypeFonts: bool,
  /** The number that the first slide shows; 1 when unset. */
  firstSlideNum: int32,
  removePersonalInfoOnSave: bool,
  rtl: bool,
  saveSubsetFonts: bool,
  serverZoom: int32,
  /** False: slides with the title's layout have no date, footer, header and number. */
  showSpecialPlsOnTitleSld: bool.default(true),
  strictFirstAndLastChars: bool,
  sldSz: part(CSlideSize),
  showPr: nested(CShowPr),
  /** Underlies the text styles of all masters. */
  defaultTextStyle: nested(CTextListStyle),
  /** The id of the style that new tables have. */
  defaultTableStyle: string,
}) {}

const isTarget: IsTarget = object => 'slideMasters' in object

/** The recorded setters of a presentation. */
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
