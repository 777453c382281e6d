/*
 * Decides from a control's settings and current text whether a form still needs input. Controls
 * that aren't forms and placeholders are settled first, then the kind of control selects the test.
 * Complex forms apply the same function to their inner controls, and radio buttons look through
 * the given texts for a checked one.
 */
import type { CBlockContainer } from '../blocks/block-container'
import { TextFormCharCounter } from '../text/containers/text-form-counter'
import { codePointsOf } from '../../common/base/code-points'
import { remainingRunsOf } from '../text/paragraph/paragraph-content'
import { kindOfControl } from './control-settings'
import { textOfControl } from './control-value'
import { controlsIn, controlsInParagraph } from './form-list'
import type { CInlineContentControl } from './inline-control'

/**
 * Whether a form is completely filled in. Always true for a control that isn't a form. `texts` are all texts of the
 * document, which can contain other radio buttons of the same group.
 */
export function isFormFilled(control: CInlineContentControl, texts: readonly CBlockContainer[] = []): boolean {
  const { settings } = control
  const { checkBox, textForm, dropDownList } = settings
  if (!settings.form) return true
  // Must come before the tests on text, since a shown placeholder isn't an entered value.
  if (control.isPlaceholder()) return false
  const text = textOfControl(control)
  switch (kindOfControl(settings)) {
    case 'checkBox':
      return (
        checkBox?.checked === true || (checkBox?.isRadioButton === true && isGroupChecked(checkBox.groupKey, texts))
      )
    case 'textForm':
      // A comb needs exactly `maxCharacters` characters: with 3, 'ab' counts 2 and fails, 'abc'
      // passes.
      return textForm?.comb
        ? TextFormCharCounter.count(codePointsOf(text)) === (textForm.maxCharacters ?? 0)
        : text !== ''
    case 'dropDownList':
      return dropDownList?.hasText(text) === true
    case 'comboBox':
    case 'date':
      return text !== ''
    case 'complexForm':
      // Inner controls that aren't forms return true and don't block the result.
      return [...controlsInParagraph(control)].every(form => isFormFilled(form, texts))
    case 'picture':
      return [...remainingRunsOf(control)].length > 0
    default:
      return false
  }
}

/**
 * Without any texts there is nothing to search, so an unchecked radio button then counts as not
 * filled in.
 */
function isGroupChecked(groupKey: string | undefined, texts: readonly CBlockContainer[]): boolean {
  for (const { settings } of controlsIn(texts)) {
    if (settings.checkBox?.groupKey === groupKey && settings.checkBox?.checked) return true
  }
  return false
}
