import type { RunPropsRequest } from '../text/props/run-props'
import { noRunProps } from '../text/run/recorded-run-props'
import { changedRunProps } from '../text/run/run-formatting'
import { controlFields, kindOfControl, type ControlKind } from './control-settings'
import type { CInlineContentControl } from './inline-control'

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
    const textPr = changedRunProps(settings.textPr ?? noRunProps, request)
    controlFields.textPr.set(control, textPr.hasAny() ? textPr.share() : undefined)
  }
  format(toAll || isUniform || control.isPlaceholder())
}
