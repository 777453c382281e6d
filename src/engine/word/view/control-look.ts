/*
 * Derives the label and color of a control's frame from its settings, with fallbacks where these
 * are incomplete.
 */
import { translate } from '../../common/base/translate'
import type { FramedControl } from '../../common/graphics/page-marks/framed-control'
import type { ControlWithSettings } from '../controls/control-settings'

const usualColor = { r: 0x7d, g: 0x85, b: 0x8c }

/** Returns the label on the frame of a control. */
export function labelOfFrame({ settings }: ControlWithSettings): string {
  const contents = 'Table of Contents'
  return settings.docPart?.gallery === contents ? translate(contents) : (settings.alias ?? '')
}

export function colorOfFrame({ settings }: ControlWithSettings): FramedControl['color'] {
  const { r, g, b } = settings.color ?? {}
  // One missing channel discards the whole color. The test is for undefined, so 0 is kept and
  // black stays black.
  return r === undefined || g === undefined || b === undefined ? usualColor : { r, g, b }
}
