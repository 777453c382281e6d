import { CRunProps } from '../../../word/text/props/run-props'
import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { lazy } from '../../base/lazy'
import { drawingMods } from '../format/color-variations'
import { schemeColor } from '../format/colors'
import {
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CLinearShade,
  noFill,
  solidFill,
  solidFillFromRgb,
} from '../format/fills'
import { CLineSpec, defaultLineWidth } from '../format/lines'

const { tx1, accent1, accent2, accent4, accent6 } = ThemeColorSlot
const light = drawingMods({ mod: 60, off: 40 })
const lightest = drawingMods({ mod: 20, off: 80 })
const dark = drawingMods({ mod: 75, off: 0 })

/** Angle of a gradient from top to bottom, in 1/60,000 degree. */
const downwards = 5_400_000

function gradientDown(slot: ThemeColorSlot): CFillSpec {
  const gsLst = [
    new CGradientStop({ pos: 0, color: schemeColor(slot) }),
    new CGradientStop({ pos: 100_000, color: schemeColor(slot, light) }),
  ]
  return new CFillSpec({ fill: new CGradientFillSpec({ gsLst, lin: new CLinearShade({ angle: downwards }) }) })
}

/** Fill and outline of each text art style: four styles for each of five theme colours. */
const looks = lazy(() =>
  [tx1, accent1, accent2, accent4, accent6].flatMap((slot): (readonly [fill: CFillSpec, line: CFillSpec])[] => [
    [solidFill(schemeColor(slot)), noFill()],
    [solidFillFromRgb(255, 255, 255), solidFill(schemeColor(slot))],
    [gradientDown(slot), noFill()],
    [solidFill(schemeColor(slot, lightest)), solidFill(schemeColor(slot, dark))],
  ]),
)

const stylesWith = (fillField: 'Unifill' | 'TextFill') =>
  lazy((): readonly Readonly<CRunProps>[] =>
    looks().map(([painted, line]) => {
      const TextOutline = new CLineSpec({ fill: line, w: defaultLineWidth })
      return new CRunProps({ [fillField]: painted, TextOutline }).share()
    }),
  )

/** Text art styles for shapes on sheets and slides. Applying one replaces everything that another one has set. */
export const textArtStyles = stylesWith('Unifill')
/** Text art styles for shapes in text documents, whose text keeps its fill in `TextFill`. */
export const wordTextArtStyles = stylesWith('TextFill')
