import { TextSurroundings } from '../../../../word/text/paragraph/text-surroundings'
import { defaultSurroundings } from '../../../../word/text/paragraph/text-surroundings'
import { CParagraphSpacing, LineRule } from '../../../../word/text/props/indent-spacing'
import { CParagraphProps, Jc } from '../../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../../word/text/props/run-props'
import { CStyleCollection } from '../../../../word/text/styles/style-collection'
import { CStyleDefaults, CWordStyleProps, StyleType } from '../../../../word/text/styles/style-props'
import { WordStyle } from '../../../../word/text/styles/word-style'
import { ThemeColorSlot } from '../../../base/constants/drawing-codes'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { objectRegistry } from '../../../base/object-registry'
import { onResetEngine } from '../../../base/reset-engine'
import { schemeColor } from '../../../drawing/format/colors'
import { solidFill, solidFillFromRgb } from '../../../drawing/format/fills'
import { CDrawingTheme } from '../../../drawing/format/theme'
import { numberOfRecord, themeFonts } from '../../../drawing/shape-text/shape-text-styles'
import type { CChartDrawing } from '../chart-drawing'
import type { CChartTextProps } from '../parts/records'

interface ChartTextStyle {
  readonly styles: CStyleCollection
  readonly styleId: string
}

const { lt1 } = ThemeColorSlot

/** Font size of text without its own size, in points. */
const defaultSize = 10

/**
 * Returns the style for all text in a chart: small, black (or light on a dark chart) and centred, changed by the text
 * properties of the chart.
 */
export function getDefaultTextStyle(chart: CChartDrawing | undefined): ChartTextStyle {
  return createStyle(themeOf(chart), needsLightText(chart), [chart?.chartSpace.txPr])
}

/**
 * Whether a chart needs light text. Styles up to 32 have the background of the slide. Those from 33 to 40 are light,
 * and the others dark, unless the chart has its own fill.
 */
function needsLightText(chart: CChartDrawing | undefined): boolean {
  if (!chart) return false
  const { chartSpace, colorContext, props } = chart
  const { style = 2 } = chartSpace
  const followsSlide = style <= 32 || props.spPr.fill?.fill !== undefined
  return followsSlide ? colorContext.mapping?.tx1 === lt1 : style > 40
}

function createStyle(
  theme: CDrawingTheme,
  hasLightText: boolean,
  sources: readonly (Readonly<CChartTextProps> | undefined)[],
): ChartTextStyle {
  const ParaPr = new CParagraphProps({
    Jc: Jc.Center,
    Spacing: new CParagraphSpacing({ Before: 0, After: 0, Line: 1, LineRule: LineRule.Auto }),
  })
  const TextPr = new CRunProps({
    FontSize: defaultSize,
    FontSizeCS: defaultSize,
    RFonts: themeFonts(theme),
    Unifill: hasLightText ? solidFill(schemeColor(lt1)) : solidFillFromRgb(0, 0, 0),
  })
  for (const source of sources) {
    for (const props of [source?.lstStyle?.getLevel(0), source?.ParaPr]) {
      if (!props) continue
      ParaPr.merge(props)
      if (props.DefaultRunPr) TextPr.merge(props.DefaultRunPr)
    }
  }
  ParaPr.DefaultRunPr = undefined
  // The style belongs to no document, so it is neither registered nor recorded.
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const styles = new CStyleCollection(new CStyleDefaults().setDefaults(), 'chart text')
      const props = new CWordStyleProps({ Name: 'dataLblStyle', Type: StyleType.Paragraph, ParaPr, TextPr })
      const style = new WordStyle(props, 'dataLblStyle')
      styles.add(style)
      return { styles, styleId: style.id }
    }),
  )
}

function themeOf(chart: CChartDrawing | undefined): CDrawingTheme {
  const theme = chart?.colorContext.theme
  return theme instanceof CDrawingTheme ? theme : defaultSurroundings(false).theme
}

let known = new WeakMap<CDrawingTheme, Map<string, TextSurroundings>>()
onResetEngine(() => {
  known = new WeakMap()
})

/**
 * Returns the formatting that a text of the chart inherits. Texts with the same properties share one object, including
 * everything that is compiled from it.
 */
export function textSurroundings(chart: CChartDrawing | undefined, txPr?: Readonly<CChartTextProps>): TextSurroundings {
  const theme = themeOf(chart)
  let ofTheme = known.get(theme)
  if (!ofTheme) known.set(theme, (ofTheme = new Map()))
  const { mapping } = chart?.colorContext ?? {}
  const sources = [chart?.chartSpace.txPr, txPr]
  const hasLightText = needsLightText(chart)
  const key = [hasLightText, ...[theme.props.fontScheme, mapping, ...sources].map(numberOfRecord)].join()
  let surroundings = ofTheme.get(key)
  if (!surroundings) {
    const style = createStyle(theme, hasLightText, sources)
    surroundings = new TextSurroundings({
      styles: style.styles,
      theme,
      mapping,
      shape: { getLevelTextStyles: () => style, getDefaultRunProps: () => undefined },
    })
    ofTheme.set(key, surroundings)
  }
  return surroundings
}
