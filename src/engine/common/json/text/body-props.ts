import {
  HorizontalOverflow,
  TextAnchor,
  TextAutofit,
  TextWrap,
  VerticalOverflow,
  VerticalText,
} from '../../base/constants/drawing-codes'
import { enumeration, list } from '../../base/records/records'
import { CAdjustValue, CTextAutofit, CTextBodyProps, CTextWarp } from '../../drawing/format/text-body-properties'
import { CTextListStyle } from '../../../word/text/styles/text-list-style'
import { emu, jsonObject } from '../json-forms'
import { pPr } from './run-and-paragraph-props'

/** JSON format for the frame of a text in a drawing. */
export const bodyPr = jsonObject(CTextBodyProps, {
  anchor: enumeration(TextAnchor),
  bIns: emu,
  horzOverflow: enumeration(HorizontalOverflow),
  lIns: emu,
  rIns: emu,
  spcCol: emu,
  tIns: emu,
  vert: enumeration(VerticalText),
  vertOverflow: enumeration(VerticalOverflow),
  wrap: enumeration(TextWrap),
  prstTxWarp: jsonObject(CTextWarp, { avLst: list(jsonObject(CAdjustValue, {})) }),
  textFit: jsonObject(CTextAutofit, { type: enumeration(TextAutofit) }),
})

/** JSON format for the text formatting of each level. */
export const lstStyle = jsonObject(CTextListStyle, {
  Lvl0: ['lvl1pPr', pPr],
  Lvl1: ['lvl2pPr', pPr],
  Lvl2: ['lvl3pPr', pPr],
  Lvl3: ['lvl4pPr', pPr],
  Lvl4: ['lvl5pPr', pPr],
  Lvl5: ['lvl6pPr', pPr],
  Lvl6: ['lvl7pPr', pPr],
  Lvl7: ['lvl8pPr', pPr],
  Lvl8: ['lvl9pPr', pPr],
})
