import { unscaledRunProps } from '../text/paragraph/compiled-props'
import { runsOf } from '../text/paragraph/paragraph-content'
import { copyWithoutChange } from '../text/props/review-info'
import type { RunPropsRequest } from '../text/props/run-props'
import { changedRunProps, nextFontSizes } from '../text/run/run-formatting'
import { controlFields, kindOfControl, type ControlKind } from './control-settings'
import type { CInlineContentControl } from './inline-control'
import { textPropsOf } from './placeholder'

/** Kinds of controls whose whole text has the same formatting. */
const uniformKinds: ReadonlySet<ControlKind> = new Set(['dropDownList', 'comboBox', 'checkBox', 'date', 'textForm'])

/**
 * Formats text in a control. If this affects all of the text or the placeholder, text that is written there later has
 * the same formatting.
 */
export function formatControl(
  control: CInlineContentControl,
  request: RunPropsRequest,
  toAll: boolean,
  format: (toAll: boolean) => void,
): void {
  const { settings } = control
  const isUniform = uniformKinds.has(kindOfControl(settings))
  const isWhole = toAll || isUniform || control.isPlaceholder() || (control.selection.isUsed && control.isSelectedAll())
  if (isWhole) {
    const textPr = changedRunProps(copyWithoutChange(textPropsOf(control)), request)
    controlFields.textPr.set(control, textPr.hasAny() ? textPr.share() : undefined)
  }
  format(toAll || isUniform || control.isPlaceholder())
}

/** Changes the font size of text in a control by one step, under the same rules as other formatting. */
export function stepControlFontSize(
  control: CInlineContentControl,
  increase: boolean,
  toAll: boolean,
  step: (toAll: boolean) => void,
): void {
  const [first] = runsOf(control)
  formatControl(control, nextFontSizes(first ? unscaledRunProps(first) : {}, increase), toAll, step)
}
