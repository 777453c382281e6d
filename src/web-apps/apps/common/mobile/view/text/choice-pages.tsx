/** Pages on which the user chooses one of several values. Each page is described by a row of one table. */
import { observer } from 'mobx-react-lite'
import { listPresets } from '../../../../../../engine/word/document/list-preset-names'
import type { SelectionFormat } from '../../../../../../engine/word/editor/selection-format'
import { LineRule } from '../../../../../../engine/word/text/props/indent-spacing'
import type { ComponentType } from 'react'
import { useServices } from '../../services/services-context'
import { Page } from '../../ui/pages'
import { OptionList } from '../../ui/rows'
import { numberText } from '../../utils/number-text'
import { type TextEditor, textEditorOf } from './text-editor'
import { storeSelectionFormat } from './selection-format'

interface Choice {
  readonly value: string
  /** Key of the text. If it is missing, the value itself is shown. */
  readonly text?: string
  /**
   * Sends the value through `numberText` for display, while `value` itself stays a plain decimal
   * string such as `1.15`. It has no effect if `text` is given, because `shownText` looks at that
   * first.
   */
  readonly isNumber?: boolean
}

export interface ChoicePageRow {
  readonly title: string
  readonly choices: readonly Choice[]
  /**
   * The result has to be spelled exactly like a `value` in `choices`, because the two are compared
   * as strings. Undefined means that no choice applies.
   */
  readonly valueOf: (format: SelectionFormat) => string | undefined
  readonly choose: (editor: TextEditor, value: string) => void
  /** Additional choices below the others. */
  readonly Further?: ComponentType
}

/**
 * Puts a choice for no list, with the value '', before the presets. The value of a preset goes to
 * `zyl_setList` unchanged and is compared with `list` of the format, so a preset must use the same
 * strings as the engine.
 */
export const listPage = (title: string, presets: readonly Choice[]): ChoicePageRow => ({
  title,
  choices: [{ value: '', text: 'textNone' }, ...presets],
  valueOf: ({ list }) => list,
  choose: (editor, value) => editor.zyl_setList(value),
})

export const choicePages = {
  bullets: listPage(
    'textBullets',
    listPresets.bullets.map(value => ({ value })),
  ),
  numbers: listPage(
    'textNumbers',
    listPresets.numbers.map(value => ({ value })),
  ),
  lineSpacing: {
    title: 'textLineSpacing',
    choices: ['1', '1.15', '1.5', '2', '2.5', '3'].map(value => ({ value, isNumber: true })),
    valueOf({ paragraph: { Spacing: spacing } }) {
      // A paragraph without a line rule counts as `Auto`. Only under that rule is `Line` treated
      // as a multiple; for other rules the result is undefined and no choice is marked.
      const isMultiple = (spacing.LineRule ?? LineRule.Auto) === LineRule.Auto
      // Rounding to two decimals lets an inexact stored factor match a choice: 1.1499 becomes
      // 114.99, then 115, then `1.15`. A factor of 1.3 gives `1.3`, which is no choice, so none is
      // marked.
      return isMultiple && spacing.Line !== undefined ? String(Math.round(spacing.Line * 100) / 100) : undefined
    },
    choose: (editor, value) => editor.zyl_setParagraphProperty('lineSpacing', Number(value)),
  },
} as const satisfies Readonly<Record<string, ChoicePageRow>>

/** Returns the text of the choice that applies to the selection, or undefined if none or several apply. */
export function chosenText({ choices, valueOf }: ChoicePageRow, text: (name: string) => string): string | undefined {
  // Reading `format` here makes an observing component render again when the selection changes, so
  // call this function while such a component renders.
  const { format } = storeSelectionFormat
  const value = format && valueOf(format)
  // The value '' would find the choice `textNone`, so it is left out and a selection without a
  // list yields undefined. An undefined value matches nothing, since each choice has a string.
  const chosen = value === '' ? undefined : choices.find(choice => choice.value === value)
  return chosen && shownText(chosen, text)
}

function shownText({ value, text: name, isNumber = false }: Choice, text: (name: string) => string): string {
  if (name !== undefined) return text(name)
  return isNumber ? numberText(Number(value)) : value
}

export const ChoicePage = observer(function ChoicePage({ row }: { readonly row: ChoicePageRow }) {
  const services = useServices()
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const { format } = storeSelectionFormat
  const choose = (value: string) => {
    // The editor is looked up at the moment of the choice, not while rendering. Without an editor
    // the choice does nothing.
    const editor = textEditorOf(services)
    if (editor) row.choose(editor, value)
  }
  return (
    <Page title={text(row.title)}>
      <OptionList<string | undefined>
        options={row.choices.map(choice => ({ value: choice.value, displayValue: shownText(choice, text) }))}
        value={format && row.valueOf(format)}
        onChange={value => value !== undefined && choose(value)}
      />
      {row.Further && <row.Further />}
    </Page>
  )
})
