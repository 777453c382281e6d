/*
 * Maps the properties of the frame around a text to numbered attributes and child records, for
 * both reading and writing. Distances go through `emu` and choices through enumerations, while the
 * other attributes use the kind that their class gives them. The warp of the text and its
 * automatic fitting are child records. The numbers belong to the file format, so a new property
 * needs a number that isn't taken.
 */
import {
  HorizontalOverflow,
  TextAnchor,
  TextWrap,
  VerticalOverflow,
  VerticalText,
} from '../../base/constants/drawing-codes'
import { attributeBlock, countedRecords, type Form } from '../../base/records/forms'
import { converted, enumeration, string, type Kind } from '../../base/records/records'
import { CAdjustValue, CTextAutofit, CTextBodyProps, CTextWarp } from '../../drawing/format/text-body-properties'
import { emu } from './kind-records'

/**
 * Adjustment values are numbers written as text. Reading accepts them with or without the prefix,
 * so "val 50000" and "50000" both give 50000. Text that isn't a finite number gives undefined.
 * Writing leaves the prefix out.
 */
const numberAsText: Kind<number> = converted<number, string>(string, String, text => {
  const value = Number(text.replace(/^val /, ''))
  return Number.isFinite(value) ? value : undefined
})

/** File format of the frame around a text, with its margins, columns and direction. */
export const storedBodyProps: Form<CTextBodyProps> = attributeBlock(
  CTextBodyProps,
  {
    flatTx: 0,
    anchor: [1, enumeration(TextAnchor)],
    anchorCtr: 2,
    bIns: [3, emu],
    compatLnSpc: 4,
    forceAA: 5,
    fromWordArt: 6,
    horzOverflow: [7, enumeration(HorizontalOverflow)],
    lIns: [8, emu],
    numCol: 9,
    rIns: [10, emu],
    rot: 11,
    rtlCol: 12,
    spcCol: [13, emu],
    spcFirstLastPara: 14,
    tIns: [15, emu],
    upright: 16,
    vert: [17, enumeration(VerticalText)],
    vertOverflow: [18, enumeration(VerticalOverflow)],
    wrap: [19, enumeration(TextWrap)],
  },
  {
    prstTxWarp: [
      0,
      attributeBlock(
        CTextWarp,
        { prst: 0 },
        { avLst: [0, countedRecords(attributeBlock(CAdjustValue, { name: 0, value: [1, numberAsText] }))] },
      ),
    ],
    textFit: [1, attributeBlock(CTextAutofit, { type: 0, fontScale: 1, lnSpcReduction: 2 })],
  },
)
