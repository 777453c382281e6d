/** Tree of the values in a column, which the user can tick. Dates are grouped by year and month. */
import type { AutoFilterValueItem } from '../../../../../../engine/cell/model/filters/filter-dialog-values'
import { DateTimeGrouping } from '../../../../../../engine/cell/model/filters/date-group'

export interface ValueNode {
  readonly key: string
  readonly caption: string
  /** Level in the tree. 0 for years, and for values that are not dates. */
  readonly depth: number
  /** Indexes in the list of values. */
  readonly indexes: readonly number[]
  readonly children: readonly ValueNode[]
  /** Kind of group: a year or a month. Undefined for a single value. */
  readonly grouping?: DateTimeGrouping
}

interface TreeTexts {
  readonly blank: string
  /** Returns the name of a month, from 1 to 12. */
  monthName(month: number): string
}

export function valueTree(
  values: readonly AutoFilterValueItem[],
  { blank, monthName }: TreeTexts,
): readonly ValueNode[] {
  const leaf = (index: number, depth: number): ValueNode => {
    const { text } = values[index]!
    return { key: `value ${index}`, caption: text === '' ? blank : text, depth, indexes: [index], children: [] }
  }
  const group = (
    indexes: readonly number[],
    keyOf: (index: number) => number | undefined,
    nodeOf: (key: number, members: readonly number[]) => ValueNode,
  ): readonly ValueNode[] => {
    const groups = new Map<number, number[]>()
    const nodes: (() => ValueNode)[] = []
    for (const index of indexes) {
      const key = keyOf(index)
      const members = key === undefined ? undefined : groups.get(key)
      if (members) members.push(index)
      else if (key === undefined) nodes.push(() => leaf(index, 0))
      else {
        const started = [index]
        groups.set(key, started)
        nodes.push(() => nodeOf(key, started))
      }
    }
    return nodes.map(node => node())
  }
  return group(
    [...values.keys()],
    index => values[index]!.date?.year,
    (year, ofYear) => ({
      key: `year ${year}`,
      caption: String(year),
      depth: 0,
      indexes: ofYear,
      grouping: DateTimeGrouping.year,
      children: group(
        ofYear,
        index => values[index]!.date?.month,
        (month, ofMonth) => ({
          key: `month ${year} ${month}`,
          caption: monthName(month),
          depth: 1,
          indexes: ofMonth,
          grouping: DateTimeGrouping.month,
          children: ofMonth.map(index => leaf(index, 2)),
        }),
      ),
    }),
  )
}

/** Returns the visible nodes from top to bottom. `open` has the keys of the expanded nodes. */
export function shownNodes(tree: readonly ValueNode[], open: ReadonlySet<string>): readonly ValueNode[] {
  return tree.flatMap(node => [node, ...(open.has(node.key) ? shownNodes(node.children, open) : [])])
}

/** Returns the values with the user's ticks. A year or month with all its dates ticked becomes one value. */
export function chosenValues(
  values: readonly AutoFilterValueItem[],
  tree: readonly ValueNode[],
  ticked: ReadonlySet<number>,
): readonly AutoFilterValueItem[] {
  return tree.flatMap((node): readonly AutoFilterValueItem[] => {
    const { grouping, indexes, children, caption } = node
    const first = values[indexes[0]!]!
    if (grouping === undefined || !first.date) return [{ ...first, visible: ticked.has(indexes[0]!) }]
    if (!indexes.every(index => ticked.has(index))) return chosenValues(values, children, ticked)
    const date = { ...first.date, dateTimeGrouping: grouping }
    const texts = indexes.flatMap(index => (values[index]!.isAlsoText ? withoutDate(values[index]!) : []))
    return [{ ...first, text: caption, visible: true, date, isAlsoText: false }, ...texts]
  })
}

/** Returns the value without its date, for cells that contain the date as text. */
function withoutDate({ text, val }: AutoFilterValueItem): AutoFilterValueItem {
  return { text, val, visible: true }
}
