/*
 * Builds the tab with the settings of the equation around the cursor. `useEquationTab` asks the
 * editor of the selection for the equation and hands both to `EquationPage`, which splits the
 * values into groups of rows. Changes travel the other way: a row calls `onChange`, and the page
 * turns that into a command of the editor. Apart from the switch for LaTeX, the rows show what the
 * engine returned, so they depend on a new rendering after a change.
 */
import { useState } from 'react'
import type { EquationCommands } from '../../../../../../engine/common/editor/equation-commands'
import type { EquationFormat } from '../../../../../../engine/word/math/equation-tools'
import { ArgumentAction, LimitLocation, MathJustification } from '../../../../../../engine/word/math/math-kinds'
import type {
  CMathBorderBoxInfo,
  CMathNaryInfo,
  MathObjectInfo,
} from '../../../../../../engine/word/math/objects/menu-values'
import type { ArgumentFormat } from '../../../../../../engine/word/math/slot/argument-size'
import { hasCommands } from '../../services/has-commands'
import { useServices } from '../../services/services-context'
import type { PageTab } from '../../ui/pages'
import { OptionList, Row, Rows, StepperRow, SwitchRow } from '../../ui/rows'
import { useEditorOfSelection } from '../drawings/selected-drawings'
import { GridRows, type ValueProps } from './equation-grid-rows'

interface SelectedEquation {
  readonly equation: EquationFormat
  readonly editor: EquationCommands
}

/** Returns the equation around the cursor and follows the selection. Returns undefined if there is no equation. */
function useSelectedEquation(): SelectedEquation | undefined {
  const editor = useEditorOfSelection()
  // One command stands for the whole interface: an editor that offers `zyl_getEquation` must also
  // offer the other equation commands used on this page.
  if (!hasCommands<EquationCommands>(editor, 'zyl_getEquation')) return undefined
  const equation = editor.zyl_getEquation()
  return equation && { equation, editor }
}

/** Returns the tab for the equation around the cursor, or an empty list if there is no equation. */
export function useEquationTab(): readonly PageTab[] {
  // Both hooks run before the early return, so their order stays the same whether or not the
  // cursor is in an equation.
  const { translation } = useServices()
  const selected = useSelectedEquation()
  if (!selected) return []
  const caption = translation.t('Equations.textEquation')
  return [{ id: 'edit-equation', caption, content: <EquationPage {...selected} /> }]
}

/**
 * `MathJustification.Centre` has no entry of its own. The page shows it as `CentredGroup`, so that
 * one centred option covers both.
 */
const justifications = [
  { value: MathJustification.Left, title: 'textAlignLeft' },
  { value: MathJustification.CentredGroup, title: 'textAlignCenter' },
  { value: MathJustification.Right, title: 'textAlignRight' },
] as const

function EquationPage({ equation, editor }: SelectedEquation) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Equations.${name}`)
  const { isInline, isText, justification, argument, typedFormat, values } = equation
  // `typedFormat` only sets the initial state when the page is mounted. From then on `typeLatex`
  // changes the switch and the editor together.
  const [isLatex, setIsLatex] = useState(typedFormat === 'latex')
  const typeLatex = (isOn: boolean) => {
    setIsLatex(isOn)
    editor.zyl_setEquationFormat(isOn ? 'latex' : 'unicode')
  }
  // If objects of the same kind contain each other, a change applies to the innermost one.
  const innermost = values.filter(
    (value, i) => values.findIndex(other => other.constructor === value.constructor) === i,
  )
  // `innermost` holds the first value of each class, so for matrix A, a brace and matrix B it
  // keeps A and the brace. That also makes the class names usable as keys below. Alignment is
  // offered only for an equation on a line of its own.
  return (
    <>
      <Rows>
        <Row title={text('textBuildUp')} onClick={() => editor.zyl_convertEquations(false)} />
        <Row title={text('textTurnIntoText')} isDisabled={isText} onClick={() => editor.zyl_convertEquations(true)} />
        <SwitchRow title={text('textTypeLatex')} isOn={isLatex} onChange={typeLatex} />
        <SwitchRow title={text('textInLine')} isOn={isInline} onChange={isOn => editor.zyl_setEquationInline(isOn)} />
      </Rows>
      {!isInline && (
        <OptionList<MathJustification>
          options={justifications.map(({ value, title }) => ({ value, displayValue: translation.t(`Edit.${title}`) }))}
          value={justification === MathJustification.Centre ? MathJustification.CentredGroup : justification}
          onChange={value => editor.zyl_setEquationAlignment(value)}
        />
      )}
      <ArgumentRows {...argument} onChange={actions => editor.zyl_changeEquationArgument(actions)} />
      {innermost.map(value => (
        <ObjectRows
          key={value.constructor.name}
          value={value}
          isInline={isInline}
          onChange={changed => editor.zyl_setEquationValue(changed)}
        />
      ))}
    </>
  )
}

interface ArgumentRowsProps extends ArgumentFormat {
  /**
   * Receives a value of `ArgumentAction`, which describes a change and not the resulting size or
   * state.
   */
  readonly onChange: (actions: number) => void
}

function ArgumentRows({ size, startsLine, onChange }: ArgumentRowsProps) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Equations.${name}`)
  const { Larger, Smaller, BreakBefore, JoinBefore } = ArgumentAction
  // An undefined field means that the setting doesn't apply at the cursor. With both undefined the
  // whole group is left out, so no title stands above an empty list.
  if (size === undefined && startsLine === undefined) return undefined
  // A size above 0 gets a plus sign: 2 is shown as `+2`, 0 as `0` and -1 as `-1`. Each step sends
  // one `Larger` or `Smaller`, and the new size comes back with the next `argument`.
  return (
    <Rows title={text('textAtCursor')}>
      {size !== undefined && (
        <StepperRow
          title={text('textSize')}
          value={size > 0 ? `+${size}` : String(size)}
          onStep={isMore => onChange(isMore ? Larger : Smaller)}
        />
      )}
      {startsLine !== undefined && (
        <SwitchRow
          title={text('textBreakBefore')}
          isOn={startsLine}
          onChange={isOn => onChange(isOn ? BreakBefore : JoinBefore)}
        />
      )}
    </Rows>
  )
}

/**
 * Tells the kinds of objects apart by a property that only one of them has. The types narrow with
 * each test, and whatever passes all of them is treated as a matrix or a system, so another kind
 * needs its own test before the last branch.
 */
function ObjectRows({ value, isInline, onChange }: ValueProps<MathObjectInfo> & { readonly isInline: boolean }) {
  const { translation } = useServices()
  if ('hidesLower' in value) return <OperatorRows value={value} isInline={isInline} onChange={onChange} />
  // For a brace, side 0 is above and side 1 below. The switch therefore writes 0 when it is turned
  // on and 1 when it is turned off.
  if ('side' in value) {
    return (
      <Rows>
        <SwitchRow
          title={translation.t('Equations.textBraceAbove')}
          isOn={value.side === 0}
          onChange={isOn => onChange(value.withOnly({ side: isOn ? 0 : 1 }))}
        />
      </Rows>
    )
  }
  // `hidesTop` marks a box with borders and strikes. The remaining types are the two that
  // `GridRows` accepts.
  return 'hidesTop' in value ? (
    <BoxRows value={value} onChange={onChange} />
  ) : (
    <GridRows value={value} onChange={onChange} />
  )
}

/**
 * The engine stores which limits are hidden, while the switches say which are shown, so the value
 * is negated both when reading and when writing. The position of the limits can be changed only if
 * the equation isn't in line with text.
 */
function OperatorRows({ value, isInline, onChange }: ValueProps<CMathNaryInfo> & { readonly isInline: boolean }) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Equations.${name}`)
  const { UnderOver, Beside } = LimitLocation
  return (
    <Rows title={text('textLimits')}>
      <SwitchRow
        title={text('textLowerLimit')}
        isOn={!value.hidesLower}
        onChange={isOn => onChange(value.withOnly({ hidesLower: !isOn }))}
      />
      <SwitchRow
        title={text('textUpperLimit')}
        isOn={!value.hidesUpper}
        onChange={isOn => onChange(value.withOnly({ hidesUpper: !isOn }))}
      />
      {!isInline && (
        <SwitchRow
          title={text('textLimitsBeside')}
          isOn={value.limits === Beside}
          onChange={isOn => onChange(value.withOnly({ limits: isOn ? Beside : UnderOver }))}
        />
      )}
    </Rows>
  )
}

/**
 * Pairs the key of a text with the name of the field in `CMathBorderBoxInfo`. `BoxRows` uses the
 * name to read the value, to write it and as the React key, so a further line needs just an entry
 * here and its text.
 */
const boxSides = [
  ['textTop', 'hidesTop'],
  ['textBottom', 'hidesBottom'],
  ['textLeft', 'hidesLeft'],
  ['textRight', 'hidesRight'],
  ['textStrikeAcross', 'hidesStrikeAcross'],
  ['textStrikeDown', 'hidesStrikeDown'],
  ['textStrikeRising', 'hidesStrikeRising'],
  ['textStrikeFalling', 'hidesStrikeFalling'],
] as const

/**
 * Each switch changes a single field. Turning on the top line, for example, passes `{ hidesTop:
 * false }` to `withOnly` and leaves the other seven out.
 */
function BoxRows({ value, onChange }: ValueProps<CMathBorderBoxInfo>) {
  const { translation } = useServices()
  return (
    <Rows title={translation.t('Equations.textLines')}>
      {boxSides.map(([title, side]) => (
        <SwitchRow
          key={side}
          title={translation.t(`Equations.${title}`)}
          isOn={!value[side]}
          onChange={isOn => onChange(value.withOnly({ [side]: !isOn }))}
        />
      ))}
    </Rows>
  )
}
