/*
 * Shows the settings of a matrix or a system of equations and reports changes to the caller. No
 * state is kept here: a tap passes the result of `value.withOnly`, called with just the touched
 * fields, to `onChange`, and the rows look different only once the caller supplies a new `value`.
 * `GridRows` draws what both kinds share and adds `ColumnRows` for a matrix. Row and column
 * distances both go through `SpacingRow`, which reports a rule and a distance together because the
 * distance has no meaning without its rule.
 */
import { millimetresPerPoint } from '../../../../../../engine/common/base/constants/units'
import { GridAction, MathAlignment, MathSpacing, spacingFactors } from '../../../../../../engine/word/math/math-kinds'
import type {
  CMathEqArrayInfo,
  CMathMatrixInfo,
  MathObjectInfo,
} from '../../../../../../engine/word/math/objects/menu-values'
import { useServices } from '../../services/services-context'
import { ChoiceRow, Row, Rows, StepperRow } from '../../ui/rows'
import { Metric } from '../../utils/metric'
import { numberText } from '../../utils/number-text'

export interface ValueProps<Value> {
  readonly value: Value
  readonly onChange: (value: MathObjectInfo) => void
}

/**
 * Each action is a set of bits. `AddRow` alone inserts below, and `RowBefore` added to it moves
 * the new row above. The titles also serve as React keys, so they must differ from those of the
 * column actions.
 */
const rowActions = [
  ['textInsertRowAbove', GridAction.AddRow | GridAction.RowBefore],
  ['textInsertRowBelow', GridAction.AddRow],
  ['textDeleteRows', GridAction.RemoveRow],
] as const
const columnActions = [
  ['textInsertColumnBefore', GridAction.AddColumn | GridAction.ColumnBefore],
  ['textInsertColumnAfter', GridAction.AddColumn],
  ['textDeleteColumns', GridAction.RemoveColumn],
] as const

/** Rows with the settings of a matrix or a system of equations. */
export function GridRows({ value, onChange }: ValueProps<CMathEqArrayInfo | CMathMatrixInfo>) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Equations.${name}`)
  // Tests whether the property exists, not whether it has a value, so a matrix whose columns are
  // aligned differently is still recognised if the property is there but undefined. The type check
  // relies on it too.
  const isMatrix = 'columnAlignment' in value
  const { baseAlignment, rowSpacingRule, rowSpacing } = value
  // An action row is disabled as soon as one of its bits is set in `emptyActions`. For inserting
  // above, either `AddRow` or `RowBefore` is enough. The column actions join the list only for a
  // matrix.
  return (
    <Rows title={text(isMatrix ? 'textMatrix' : 'textSystem')}>
      {[...rowActions, ...(isMatrix ? columnActions : [])].map(([title, actions]) => (
        <Row
          key={title}
          title={translation.t(`Edit.${title}`)}
          isDisabled={(value.emptyActions & actions) !== 0}
          onClick={() => onChange(value.withOnly({ actions }))}
        />
      ))}
      <SpacingRow
        title={text('textRowSpacing')}
        rule={rowSpacingRule}
        distance={rowSpacing}
        step={0.5}
        onChange={(rule, distance) => onChange(value.withOnly({ rowSpacingRule: rule, rowSpacing: distance }))}
      />
      {isMatrix && <ColumnRows value={value} onChange={onChange} />}
      <ChoiceRow
        label={text('textPlaceInLine')}
        options={[
          { value: MathAlignment.Start, icon: 'align-top', label: translation.t('Edit.textAlignTop') },
          { value: MathAlignment.Centre, icon: 'align-middle', label: translation.t('Edit.textAlignMiddle') },
          { value: MathAlignment.End, icon: 'align-bottom', label: translation.t('Edit.textAlignBottom') },
        ]}
        isOn={alignment => alignment === baseAlignment}
        onChoose={alignment => onChange(value.withOnly({ baseAlignment: alignment }))}
      />
    </Rows>
  )
}

/**
 * Needs a matrix, since a system of equations has no gap or alignment of columns. An undefined
 * alignment equals none of the options, so none is marked.
 */
function ColumnRows({ value, onChange }: ValueProps<CMathMatrixInfo>) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Equations.${name}`)
  return (
    <>
      <SpacingRow
        title={text('textColumnGap')}
        rule={value.columnGapRule}
        distance={value.columnGap}
        step={0.25}
        onChange={(rule, distance) => onChange(value.withOnly({ columnGapRule: rule, columnGap: distance }))}
      />
      <ChoiceRow
        label={text('textColumnAlignment')}
        options={[
          { value: MathAlignment.Start, icon: 'align-start', label: translation.t('Edit.textAlignLeft') },
          { value: MathAlignment.Centre, icon: 'align-center', label: translation.t('Edit.textAlignCenter') },
          { value: MathAlignment.End, icon: 'align-end', label: translation.t('Edit.textAlignRight') },
        ]}
        isOn={alignment => alignment === value.columnAlignment}
        onChoose={alignment => onChange(value.withOnly({ columnAlignment: alignment }))}
      />
    </>
  )
}

interface SpacingRowProps {
  readonly title: string
  readonly rule: MathSpacing | undefined
  /** Distance in points for `Exactly`, and in lines or ems for `Multiple`. */
  readonly distance: number | undefined
  /** Step in lines or ems. Distances in points change by 1 point. */
  readonly step: number
  readonly onChange: (rule: MathSpacing, distance: number) => void
}

/**
 * Row that changes a distance step by step. A distance in points, which only files can contain, stays in points.
 */
function SpacingRow({ title, rule = MathSpacing.Single, distance = 0, step, onChange }: SpacingRowProps) {
  // Decides the unit for everything below: points for `Exactly`, otherwise lines or ems.
  const isExact = rule === MathSpacing.Exactly
  // `Exactly` and `Multiple` carry their own number in `distance`. The other rules stand for a
  // fixed factor from `spacingFactors`, and `distance` is ignored for them.
  const factor = isExact || rule === MathSpacing.Multiple ? distance : spacingFactors[rule]
  // Points are converted to millimetres first, because `Metric.lengthText` takes millimetres and
  // writes them in the unit that the user has chosen.
  const value = isExact ? Metric.lengthText(distance * millimetresPerPoint) : numberText(factor, 1)
  const change = (isMore: boolean) => {
    // Stops at 0, so a multiple of 0.25 reduced by a step of 0.5 gives 0 and not -0.25.
    const next = Math.max(0, factor + (isMore ? 1 : -1) * (isExact ? 1 : step))
    // The first step away from a fixed rule turns it into `Multiple`, starting from the factor of
    // that rule: a factor of 1 with a step of 0.5 is reported as `Multiple` with 1.5. An exact
    // distance keeps its rule and is rounded to whole points, so one step up from 12.4 gives 13.
    onChange(isExact ? rule : MathSpacing.Multiple, isExact ? Math.round(next) : next)
  }
  return <StepperRow title={title} value={value} onStep={change} />
}
