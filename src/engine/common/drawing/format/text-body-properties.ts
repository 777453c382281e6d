import {
  HorizontalOverflow,
  TextAnchor,
  TextAutofit,
  TextWrap,
  VerticalOverflow,
  VerticalText,
} from '../../base/constants/drawing-codes'
import { bool, double, enumeration, int32, nested, record, string } from '../../base/records/records'
import { filledList } from './field-kinds'

export class CAdjustValue extends record({ name: string, value: double }, 'flags') {}

/**
 * Preset shape into which text is warped, with its adjusted values. The geometry is computed when the text is drawn.
 */
export class CTextWarp extends record({ prst: string, avLst: filledList(nested(CAdjustValue)) }, 'flags') {}

/**
 * How text that doesn't fit is handled. `fontScale` is the share of the font size that is left, and `lnSpcReduction`
 * the share of the line spacing that is removed, in 1/100,000.
 */
export class CTextAutofit extends record(
  { type: enumeration(TextAutofit), fontScale: int32, lnSpcReduction: int32 },
  'flags',
) {}

/**
 * Layout of the text in a shape, a cell of a slide's table or a title. Lengths are in mm, the rotation in 1/60,000
 * degree.
 */
export class CTextBodyProps extends record(
  {
    /** Depth at which the text stays flat in a 3-D scene. Not in mm, but as it was read. */
    flatTx: int32,
    anchor: enumeration(TextAnchor, int32).default(TextAnchor.t),
    anchorCtr: bool.default(false),
    bIns: double.default(1.27),
    compatLnSpc: bool.default(false),
    forceAA: bool.default(false),
    fromWordArt: bool.default(false),
    horzOverflow: enumeration(HorizontalOverflow, int32).default(HorizontalOverflow.overflow),
    lIns: double.default(2.54),
    numCol: int32.default(1),
    rIns: double.default(2.54),
    rot: int32.default(0),
    rtlCol: bool.default(false),
    spcCol: double.default(0),
    /** Whether the space before the first paragraph and after the last one counts. */
    spcFirstLastPara: bool.default(false),
    tIns: double.default(1.27),
    /** Whether the text stays upright when its shape is rotated. */
    upright: bool.default(false),
    vert: enumeration(VerticalText, int32).default(VerticalText.horz),
    vertOverflow: enumeration(VerticalOverflow, int32).default(VerticalOverflow.overflow),
    wrap: enumeration(TextWrap, int32).default(TextWrap.square),
    prstTxWarp: nested(CTextWarp),
    textFit: nested(CTextAutofit),
  },
  'flags',
) {}
