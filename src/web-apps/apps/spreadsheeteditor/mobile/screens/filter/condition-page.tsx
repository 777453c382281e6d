/**
 * Page that filters a column by up to two comparisons, by its largest or smallest values, by its average, or by a
 * period.
 */
import { useState } from 'react'
import { CustomFilter, CustomFilters, FilterOperator } from '../../../../../../engine/cell/model/filters/custom-filter'
import { DynamicFilter, DynamicFilterType } from '../../../../../../engine/cell/model/filters/dynamic-filter'
import type { FilterSettings } from '../../../../../../engine/cell/model/filters/filter-column'
import type { ColumnKind, PivotFilterOptions } from '../../../../../../engine/cell/model/filters/filter-dialog-values'
import { TopFilter } from '../../../../../../engine/cell/model/filters/top-filter'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { OptionList, Row, Rows, SwitchRow, TextRow } from '../../../../common/mobile/ui/rows'
import { numberText, readNumber } from '../../../../common/mobile/utils/number-text'
import { spreadsheetOf } from '../../controller/spreadsheet'
import type { FilterPageProps } from './value-list-page'

/**
 * The order of the pairs is the order in which the operators are listed to the user. The text is a
 * key in the `Filter` section of the translations.
 */
type Operators = readonly (readonly [operator: FilterOperator, text: string])[]

const { equal, notEqual, greaterThan, greaterThanOrEqual, lessThan, lessThanOrEqual } = FilterOperator

/**
 * Numbers and dates share the same six operators and differ only in their names, so `greaterThan`
 * reads as "after" for a date. The record must have an entry for each kind of column, or it
 * doesn't compile.
 */
const operatorsOf: Readonly<Record<ColumnKind, Operators>> = {
  text: [
    [equal, 'textEquals'],
    [notEqual, 'textNotEquals'],
    [FilterOperator.beginsWith, 'textBeginsWith'],
    [FilterOperator.doesNotBeginWith, 'textNotBeginsWith'],
    [FilterOperator.endsWith, 'textEndsWith'],
    [FilterOperator.doesNotEndWith, 'textNotEndsWith'],
    [FilterOperator.contains, 'textContains'],
    [FilterOperator.doesNotContain, 'textNotContains'],
  ],
  number: [
    [equal, 'textEquals'],
    [notEqual, 'textNotEquals'],
    [greaterThan, 'textGreater'],
    [greaterThanOrEqual, 'textGreaterOrEqual'],
    [lessThan, 'textLess'],
    [lessThanOrEqual, 'textLessOrEqual'],
  ],
  date: [
    [equal, 'textEquals'],
    [notEqual, 'textNotEquals'],
    [greaterThan, 'textAfter'],
    [greaterThanOrEqual, 'textAfterOrEqual'],
    [lessThan, 'textBefore'],
    [lessThanOrEqual, 'textBeforeOrEqual'],
  ],
}

/**
 * Each name is used twice: as a key of `DynamicFilterType` and as a key of a text in the `Filter`
 * section. A new period needs both. The compiler checks only the first.
 */
const periods = [
  'today',
  'yesterday',
  'tomorrow',
  'thisWeek',
  'lastWeek',
  'nextWeek',
  'thisMonth',
  'lastMonth',
  'nextMonth',
  'thisQuarter',
  'lastQuarter',
  'nextQuarter',
  'thisYear',
  'lastYear',
  'nextYear',
  'yearToDate',
] as const satisfies readonly (keyof typeof DynamicFilterType)[]

/**
 * The value stays the text that the user typed. An empty text marks a condition that is not in
 * use.
 */
interface Condition {
  readonly operator: FilterOperator
  readonly val: string
}

/**
 * The controls for the two conditions edit only local state, which reaches the sheet when Done is
 * tapped. A period or an average is applied at once, and the largest or smallest values have a
 * page of their own. All these ways end in `apply`, and each replaces the whole filter of the
 * column.
 */
export function ConditionPage({ options, onClose }: FilterPageProps) {
  const services = useServices()
  const pages = usePages()
  const text = (name: string) => services.translation.t(`Filter.${name}`)
  const { columnKind, filter } = options
  const present = filter instanceof CustomFilters ? filter : undefined
  // Reads a condition from the present filter. If the filter is of another class or has only one
  // condition, the result is `equal` with an empty value, which doesn't count.
  const conditionAt = (index: number): Condition => {
    const { operator = equal, val = '' } = present?.customFilters?.[index] ?? {}
    return { operator, val }
  }
  // The initial values are read only when the page is mounted, so later renders don't overwrite
  // what the user has typed.
  const [first, setFirst] = useState(() => conditionAt(0))
  const [second, setSecond] = useState(() => conditionAt(1))
  const [isAnd, setIsAnd] = useState(present?.and ?? true)
  const { pivot } = options
  // Common end of all choices on this page. For a pivot table, `topKind` is written into its
  // options, and callers that don't pass one keep the present kind. For other tables `pivot` stays
  // undefined and the kind has no effect.
  const apply = (chosen: FilterSettings['filter'], topKind = pivot?.topKind ?? 'count') => {
    onClose()
    spreadsheetOf(services)?.zyl_applyFilter({ ...options, filter: chosen, pivot: pivot && { ...pivot, topKind } })
  }
  // A condition without a value doesn't count. Empty cells can be chosen in the list of values.
  const conditions = [first, second].filter(({ val }) => val !== '')
  // Only filled conditions are passed on. If the first is empty and the second has the value 5,
  // the filter gets a single condition. Done is disabled when both are empty, so an empty list is
  // not applied from there.
  const applyConditions = () =>
    apply(new CustomFilters({ and: isAnd, customFilters: conditions.map(each => new CustomFilter(each)) }))
  const applyDynamic = (type: DynamicFilterType) => apply(new DynamicFilter({ type }))
  // At most one of `present`, `top` and `dynamicType` comes from the existing filter, so the other
  // controls start without a value or with their defaults.
  const top = filter instanceof TopFilter ? filter : undefined
  const dynamicType = filter instanceof DynamicFilter ? filter.type : undefined
  const { aboveAverage, belowAverage } = DynamicFilterType
  return (
    <Page
      title={text('textConditions')}
      action={<TextButton text={text('textDone')} isDisabled={conditions.length === 0} onClick={applyConditions} />}
    >
      <ConditionRows kind={columnKind} condition={first} onChange={setFirst} />
      <OptionList
        options={[
          { value: true, displayValue: text('textAnd') },
          { value: false, displayValue: text('textOr') },
        ]}
        value={isAnd}
        onChange={setIsAnd}
      />
      <ConditionRows kind={columnKind} condition={second} onChange={setSecond} />
      {columnKind === 'number' && (
        <>
          <Rows>
            <Row
              title={text('textTop')}
              value={top && `${top.val}${top.percent ? ' %' : ''}`}
              opensPage
              onClick={() => pages.open(<TopPage present={top} pivot={pivot} onApply={apply} />)}
            />
          </Rows>
          {!pivot && (
            <OptionList
              options={[
                { value: aboveAverage, displayValue: text('textAboveAverage') },
                { value: belowAverage, displayValue: text('textBelowAverage') },
              ]}
              value={dynamicType}
              onChange={type => type !== undefined && applyDynamic(type)}
            />
          )}
        </>
      )}
      {columnKind === 'date' && (
        <OptionList
          title={text('textPeriod')}
          options={periods.map(name => ({ value: DynamicFilterType[name], displayValue: text(name) }))}
          value={dynamicType}
          onChange={type => type !== undefined && applyDynamic(type)}
        />
      )}
    </Page>
  )
}

/**
 * `onChange` gets the whole new condition, not just the part that has changed.
 */
interface ConditionProps {
  readonly kind: ColumnKind
  readonly condition: Condition
  readonly onChange: (condition: Condition) => void
}

/**
 * Two rows that edit one condition. It holds no state itself: each change builds a new condition
 * from the present one and hands it to the parent.
 */
function ConditionRows({ kind, condition, onChange }: ConditionProps) {
  const { translation } = useServices()
  const pages = usePages()
  const text = (name: string) => translation.t(`Filter.${name}`)
  // An existing condition can have an operator that is meant for another kind of column. Its name is shown, too.
  const operators = [...operatorsOf[kind], ...operatorsOf.text, ...operatorsOf.number]
  // The first match wins, so the names for the column's own kind come first. In a date column
  // `greaterThan` is 'textAfter', although the list for numbers at the end has it as
  // 'textGreater'.
  const name = operators.find(([operator]) => operator === condition.operator)?.[1] ?? 'textEquals'
  // The opened page gets the condition as it is at this moment. That suffices for a single choice,
  // after which the page goes back.
  const chooseOperator = () =>
    pages.open(
      <OperatorPage
        kind={kind}
        value={condition.operator}
        onChange={operator => onChange({ ...condition, operator })}
      />,
    )
  return (
    <Rows>
      <Row title={text(name)} opensPage onClick={chooseOperator} />
      <TextRow title={text('textValue')} value={condition.val} onChange={val => onChange({ ...condition, val })} />
    </Rows>
  )
}

interface OperatorProps {
  readonly kind: ColumnKind
  readonly value: FilterOperator
  readonly onChange: (operator: FilterOperator) => void
}

/**
 * Lists only the operators that fit the kind of column. If the present operator belongs to another
 * kind, no option matches it, and it stays in force until the user chooses one.
 */
function OperatorPage({ kind, value, onChange }: OperatorProps) {
  const { translation } = useServices()
  const { back } = usePages()
  const choose = (operator: FilterOperator) => {
    onChange(operator)
    back()
  }
  return (
    <Page title={translation.t('Filter.textConditions')}>
      <OptionList
        options={operatorsOf[kind].map(([operator, name]) => ({
          value: operator,
          displayValue: translation.t(`Filter.${name}`),
        }))}
        value={value}
        onChange={choose}
      />
    </Page>
  )
}

/**
 * `topKind` is passed beside the filter, because "up to a sum" exists only in the options of a
 * pivot table.
 */
interface TopProps {
  readonly present: TopFilter | undefined
  readonly pivot: PivotFilterOptions | undefined
  readonly onApply: (filter: TopFilter, topKind: PivotFilterOptions['topKind']) => void
}

/**
 * Edits a draft of the filter. Nothing is applied until Done, and going back drops the draft.
 */
function TopPage({ present, pivot, onApply }: TopProps) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Filter.${name}`)
  const [isTop, setIsTop] = useState(present?.top ?? true)
  const [isPercent, setIsPercent] = useState(present?.percent ?? false)
  // The number is kept as text so that unfinished input stays as typed. Without a present filter
  // it starts at 10.
  const [count, setCount] = useState(numberText(present?.val ?? 10))
  // The kind in the pivot options counts only if there is a `TopFilter` now. Otherwise the page
  // starts with a plain count.
  const [isSum, setIsSum] = useState(present !== undefined && pivot?.topKind === 'sum')
  const typed = readNumber(count) ?? 0
  // 0 stands for input that can't be applied and disables Done. A count or percentage must be a
  // whole number below 10,000: 9999 passes, while 10000 and 2.5 give 0. A sum may have decimals
  // and must be below 1e15, so 2.5 passes there.
  const val = typed < (isSum ? 1e15 : 10_000) && (isSum || Number.isInteger(typed)) ? typed : 0
  const apply = () => {
    // The sum is tested first. Its switch hides the one for percent but doesn't reset it, so both
    // can be true, and then percent must be ignored here and in the filter.
    const topKind = isSum ? 'sum' : isPercent ? 'percent' : 'count'
    onApply(new TopFilter({ top: isTop, percent: isPercent && !isSum, val }), topKind)
  }
  return (
    <Page
      title={text('textTop')}
      action={<TextButton text={text('textDone')} isDisabled={val === 0} onClick={apply} />}
    >
      <OptionList
        options={[
          { value: true, displayValue: text('textLargest') },
          { value: false, displayValue: text('textSmallest') },
        ]}
        value={isTop}
        onChange={setIsTop}
      />
      <Rows>
        <TextRow title={text('textCount')} inputMode="decimal" value={count} onChange={setCount} />
        {!isSum && <SwitchRow title={text('textPercent')} isOn={isPercent} onChange={setIsPercent} />}
        {pivot && <SwitchRow title={text('textUntilSum')} isOn={isSum} onChange={setIsSum} />}
      </Rows>
    </Page>
  )
}
