import type { CBlockContentControl } from './block-control'
import { setBlockText, textOfBlock } from './block-value'
import { isAroundBlocks, isInLine, kindOfControl, type ControlWithSettings } from './control-settings'
import { setControlText, textOfControl } from './control-value'

// Text of controls, no matter whether they are in a line or around paragraphs.

const isAroundText = (control: ControlWithSettings): control is CBlockContentControl =>
  isAroundBlocks(control) && kindOfControl(control.settings) === 'plain'

/** Returns the text of a control, or undefined if it contains more than text. */
export function textIn(control: ControlWithSettings): string | undefined {
  if (isInLine(control)) return textOfControl(control)
  return isAroundText(control) ? textOfBlock(control) : undefined
}

export function setTextIn(control: ControlWithSettings, text: string): void {
  if (textIn(control) === text) return
  if (isInLine(control)) setControlText(control, text)
  else if (isAroundText(control)) setBlockText(control, text)
}

/** Whether the text of a control may have changed since its last layout. */
export function hasNewText(control: ControlWithSettings): boolean {
  const paragraphs = isInLine(control) ? [control.paragraph] : isAroundText(control) ? [...control.elements] : []
  return paragraphs.some(paragraph => paragraph !== undefined && isChanged(paragraph))
}

const isChanged = (element: object): boolean => 'firstChangedLine' in element && element.firstChangedLine !== Infinity
