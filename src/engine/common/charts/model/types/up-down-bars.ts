/*
 * Builds the default up and down bars from theme colours, so that they follow the theme of the
 * document. Both kinds get their fill and outline through barProps, which adds an empty effect
 * list.
 */
import { ThemeColorSlot } from '../../../base/constants/drawing-codes'
import { lazy } from '../../../base/lazy'
import { CColorModifierList } from '../../../drawing/format/color-modifiers'
import { schemeColor } from '../../../drawing/format/colors'
import { CEffectList } from '../../../drawing/format/effects'
import { solidFill, type CFillSpec } from '../../../drawing/format/fills'
import { CLineSpec } from '../../../drawing/format/lines'
import { CShapeProps } from '../../../drawing/format/shape-properties'
import { CUpDownBars } from '../parts/records'

/** Width of the outlines, in EMU. */
const lineWidth = 9525

function barProps(fill: CFillSpec, line: CColorModifierList): CShapeProps {
  const ln = new CLineSpec({ w: lineWidth, fill: solidFill(schemeColor(ThemeColorSlot.tx1, line)) })
  return new CShapeProps({ fill, ln, effectLst: new CEffectList() })
}

/** Default bars of stock charts: light for rising days, dark for falling days. */
export const defaultUpDownBars = lazy((): Readonly<CUpDownBars> => {
  // Values are thousandths of a percent: luminance is multiplied by the first and raised by the
  // second. Black, with luminance 0, becomes 0 × 0.15 + 0.85 = 85% with the pale list and 35% with
  // the dark one.
  const pale = CColorModifierList.of(['lumMod', 15_000], ['lumOff', 85_000])
  const dark = CColorModifierList.of(['lumMod', 65_000], ['lumOff', 35_000])
  return new CUpDownBars({
    gapWidth: 150,
    upBars: barProps(solidFill(schemeColor(ThemeColorSlot.lt1)), pale),
    downBars: barProps(solidFill(schemeColor(ThemeColorSlot.dk1, dark)), dark),
  }).share()
})
