/** First page of a filter menu, in which the user ticks the values of the column. */
import { useMemo, useState } from 'react'
import type { AutoFilterDialogOptions } from '../../../../../../engine/cell/model/filters/filter-dialog-values'
import { useServices } from '../../../../common/mobile/services/services-context'
import { IconButton, TextButton } from '../../../../common/mobile/ui/buttons'
import { LongList } from '../../../../common/mobile/ui/long-list'
import { Page, Pages, usePages } from '../../../../common/mobile/ui/pages'
import { ChoiceRow, OptionList, Row, Rows } from '../../../../common/mobile/ui/rows'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { ColorFilterPage } from './color-page'
import { ConditionPage } from './condition-page'
import { chosenValues, shownNodes, type ValueNode, valueTree } from './value-tree'

/**
 * Shared by the pages for values, conditions and colours, which all work on the options that came
 * with the opening of the menu.
 */
export interface FilterPageProps {
  readonly options: AutoFilterDialogOptions
  /** Closes the menu. It is called before the sheet changes. */
  readonly onClose: () => void
}

/**
 * A separate component, because `ValueListPage` calls `usePages` and so has to be rendered inside
 * `Pages`. It is the default export because `lazy` expects one.
 */
export default function FilterPages(props: FilterPageProps) {
  return (
    <Pages section="Filter">
      <ValueListPage {...props} />
    </Pages>
  )
}

/**
 * Ticks are kept as indexes in `values`, not as marks on the nodes of the tree. A year, its months
 * and its days therefore agree without being synchronised, and the state of a group is counted
 * anew on each render.
 */
function ValueListPage({ options, onClose }: FilterPageProps) {
  const services = useServices()
  const { translation, stores } = services
  const pages = usePages()
  const text = (name: string) => translation.t(`Filter.${name}`)
  const { values, filter, columnName, fillColors, fontColors, sortState, cellId, displayName, pivot } = options
  /**
   * Index in `pivot.names` by which a pivot table is sorted and filtered: 0 for the labels, others for their totals.
   */
  const [by, setBy] = useState(() => pivot?.sortBy || pivot?.filterBy || 0)
  const { lang } = stores.storeAppOptions
  // Building the tree goes through all values, so it is done again only if the values or the
  // language change, not on each tick.
  const tree = useMemo(() => {
    // The formatter must use UTC, as the date below does. In a time zone west of it, midnight on 1
    // March would be formatted as February. Months count from 1 here and from 0 in `Date.UTC`.
    const months = new Intl.DateTimeFormat(lang, { month: 'long', timeZone: 'UTC' })
    const monthName = (month: number) => months.format(Date.UTC(2000, month - 1))
    return valueTree(values, { blank: translation.t('Filter.textBlanks'), monthName })
  }, [values, lang, translation])
  // Indexes of the values that were visible when the menu was opened. With three values of which
  // the second is hidden, the set has 0 and 2.
  const [shown] = useState(() => new Set([...values.keys()].filter(index => values[index]!.visible)))
  // Undefined until the first tick. `apply` relies on this to tell an untouched list from one that
  // was changed and then restored.
  const [chosen, setChosen] = useState<ReadonlySet<number>>()
  const ticked = chosen ?? shown
  // Keys of the unfolded groups. All groups start folded.
  const [open, setOpen] = useState<ReadonlySet<string>>(new Set())
  // This node is not part of the tree but is put in front of it. It has no children, so it gets no
  // button to unfold it, and tapping it toggles every value in the column.
  const all: ValueNode = {
    key: 'all',
    caption: text('textSelectAll'),
    depth: 0,
    children: [],
    indexes: [...values.keys()],
  }
  // Counts the ticked values below a node. The test for 0 comes first, so an empty column shows
  // "select all" as off.
  const markOf = ({ indexes }: ValueNode) => {
    const count = indexes.filter(index => ticked.has(index)).length
    return count === 0 ? 'off' : count === indexes.length ? 'on' : 'partly'
  }
  // A partly ticked node becomes fully ticked, and only a full one is cleared. The set is copied
  // because React wouldn't render again for the same object.
  const toggle = (node: ValueNode) => {
    const next = new Set(ticked)
    const isOn = markOf(node) !== 'on'
    for (const index of node.indexes) {
      if (isOn) next.add(index)
      else next.delete(index)
    }
    setChosen(next)
  }
  // `delete` returns true if the key was there, so one call both folds an open group and tells
  // whether it has to be unfolded instead.
  const unfold = ({ key }: ValueNode) => {
    const next = new Set(open)
    if (!next.delete(key)) next.add(key)
    setOpen(next)
  }
  // Applies the ticks. Done is disabled while nothing is ticked, so at least one value stays
  // visible.
  const apply = () => {
    onClose()
    // Existing conditions are kept until the user ticks or unticks a value.
    const keptFilter = chosen ? undefined : filter
    // A pivot table gets one item for each value, in the original order. In other tables
    // completely ticked years and months are merged, so the list can be shorter.
    const filterValues = pivot
      ? values.map((value, index) => ({ ...value, visible: ticked.has(index) }))
      : chosenValues(values, tree, ticked)
    spreadsheetOf(services)?.zyl_applyFilter({ ...options, values: filterValues, filter: keptFilter })
  }
  // Sorting ignores the ticks. For a pivot table it passes on the labels or totals chosen in the
  // row "by", which until then are only state of this page.
  const sort = (isDescending: boolean) => {
    onClose()
    const button = { cellId, displayName, pivot: pivot && { ...pivot, sortBy: by } }
    spreadsheetOf(services)?.zyl_sortByColumn(button, { isDescending })
  }
  const clear = () => {
    onClose()
    spreadsheetOf(services)?.zyl_clearColumnFilter(cellId, displayName)
  }
  // Removes the row number: 'AB12' becomes 'AB'.
  const column = cellId.replace(/\d+$/, '')
  const order = sortState?.sortConditions?.find(({ ref }) => ref?.toA1().startsWith(column) && ref.width === 1)
  // The sort direction is marked only while the page shows the field by which the table is sorted.
  // For an ordinary table both sides are 0, so the order alone decides.
  const isSortedBy = order !== undefined && (pivot?.sortBy ?? 0) === by
  const directions = [
    { value: false, icon: 'sort-ascending', label: translation.t('View.Add.textSortAscending') },
    { value: true, icon: 'sort-descending', label: translation.t('View.Add.textSortDescending') },
  ] as const
  const hasColors = fillColors.length > 0 || fontColors.length > 0
  return (
    <Page
      title={columnName}
      action={<TextButton text={text('textDone')} isDisabled={ticked.size === 0} onClick={apply} />}
    >
      <Rows>
        {pivot && !pivot.isPageField && pivot.names.length > 1 && (
          <Row
            title={text('textBy')}
            value={pivot.names[by]}
            opensPage
            onClick={() => pages.open(<ByPage names={pivot.names} value={by} onChange={setBy} />)}
          />
        )}
        <ChoiceRow
          label={text('textSort')}
          options={directions}
          isOn={value => isSortedBy && (order?.descending ?? false) === value}
          onChoose={sort}
        />
        <Row
          title={text('textConditions')}
          opensPage
          onClick={() => pages.open(<ConditionPage options={filteredBy(options, by)} onClose={onClose} />)}
        />
        {hasColors && (
          <Row
            title={text('textColors')}
            opensPage
            onClick={() => pages.open(<ColorFilterPage options={options} onClose={onClose} />)}
          />
        )}
        {filter && <Row title={text('textClearFilter')} onClick={clear} />}
      </Rows>
      <LongList
        items={[all, ...shownNodes(tree, open)].map(node => ({ caption: node.caption, value: node }))}
        markOf={markOf}
        depthOf={({ depth }) => depth}
        onChoose={toggle}
        endOf={node =>
          node.children.length > 0 && (
            <IconButton
              icon={open.has(node.key) ? 'collapse' : 'onward'}
              label={`${text(open.has(node.key) ? 'textFold' : 'textUnfold')} ${node.caption}`}
              onClick={() => unfold(node)}
            />
          )
        }
      />
    </Page>
  )
}

/** Returns the options for conditions on the labels of a pivot table, or on their totals if `by` is above 0. */
function filteredBy(options: AutoFilterDialogOptions, by: number): AutoFilterDialogOptions {
  const { pivot, filter, columnKind } = options
  if (!pivot) return options
  // Totals are numbers whatever the labels are. The filter is kept only for the field it belongs
  // to: if the table is filtered by 1 and the user chose 2, the page starts without conditions.
  return {
    ...options,
    columnKind: by > 0 ? 'number' : columnKind,
    filter: by === pivot.filterBy ? filter : undefined,
    pivot: { ...pivot, filterBy: by },
  }
}

interface ByProps {
  readonly names: readonly string[]
  readonly value: number
  readonly onChange: (index: number) => void
}

/**
 * The options are numbered by their position in `names`, because `by` is an index and two names
 * could be equal.
 */
function ByPage({ names, value, onChange }: ByProps) {
  const { translation } = useServices()
  const { back } = usePages()
  const choose = (index: number) => {
    onChange(index)
    back()
  }
  return (
    <Page title={translation.t('Filter.textBy')}>
      <OptionList
        options={names.map((displayValue, index) => ({ value: index, displayValue }))}
        value={value}
        onChange={choose}
      />
    </Page>
  )
}
