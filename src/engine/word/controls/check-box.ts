import type { CBlockContainer } from '../blocks/block-container'
import { controlFields } from './control-settings'
import { setControlText } from './control-value'
import { controlsIn } from './form-list'
import type { CInlineContentControl } from './inline-control'

/** Checks or unchecks a box. If a radio button is checked, the others of its group in `texts` are unchecked. */
export function setChecked(
  control: CInlineContentControl,
  isChecked: boolean,
  texts: readonly CBlockContainer[] = [],
): void {
  const { checkBox } = control.settings
  if (!checkBox) return
  if (isChecked && checkBox.isRadioButton) {
    for (const other of controlsIn(texts)) {
      const { checkBox: box } = other.settings
      if (other !== control && box?.groupKey === checkBox.groupKey && box?.checked) showChecked(other, false)
    }
  }
  if ((checkBox.checked ?? false) !== isChecked) showChecked(control, isChecked)
}

/** Changes a check box as a tap does. A radio button can only be checked. */
export function toggleCheckBox(control: CInlineContentControl, texts: readonly CBlockContainer[]): void {
  const { checkBox } = control.settings
  if (checkBox) setChecked(control, checkBox.isRadioButton || !checkBox.checked, texts)
}

function showChecked(control: CInlineContentControl, isChecked: boolean): void {
  const { checkBox } = control.settings
  if (!checkBox) return
  const changed = checkBox.copy()
  changed.checked = isChecked
  controlFields.checkBox.set(control, changed.share())
  setControlText(control, changed.symbol, changed.font)
}
