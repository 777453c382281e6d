import { applyingToAll } from '../../../word/blocks/container-selection'
import { getSelectionTextProps } from '../../../word/blocks/property-queries'
import { getSelectedText } from '../../../word/blocks/text-queries'
import type { CRunProps } from '../../../word/text/props/run-props'
import { normalizeAngle } from '../format/rotation'
import type { RGBA } from '../format/rgba'
import type { Shape } from './shape/shape'

/** Text behind the text of every page. The rotation is in radians. */
interface TextWatermark {
  readonly type: 'text'
  readonly rotation: number
  readonly text: string
  /** Opacity from 0 to 255, which is opaque. */
  readonly opacity: number
  readonly textProps: Readonly<CRunProps> | undefined
  /** Font size in points, or -1 if the text is as large as the page allows. */
  readonly fontSize: number
  readonly color: Readonly<RGBA> | undefined
}

const opaque = 255
const fittedSize = -1
/**
 * Smallest font size that counts as chosen by the user. Smaller sizes and fractions were calculated to fit the page.
 */
const smallestChosenSize = 36

export function describeWatermark(shape: Shape): TextWatermark {
  const { textContent: text, rot, parent } = shape
  const props = text && applyingToAll(text, () => getSelectionTextProps(text))
  const { FontSize: size, TextFill: fill } = props ?? {}
  const isChosen = size !== undefined && size >= smallestChosenSize && Number.isInteger(size)
  return {
    type: 'text',
    rotation: normalizeAngle(rot),
    text: (text && applyingToAll(text, () => getSelectedText(text, { paragraphSeparator: '' }))) ?? '',
    opacity: fill?.transparent ?? opaque,
    textProps: props,
    fontSize: isChosen ? size : fittedSize,
    color: fill?.calculate(parent?.colorContext ?? {}).getRGBAColor(),
  }
}
