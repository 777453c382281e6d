/*
 * Sorts randomly built sheets and checks that nothing but the order of rows changes. Two
 * generators write a sheet as lines with cells joined by `|`: one makes budgets with a sum below
 * each group, the other makes a single list that may have totals, price lookups or a running
 * balance. Each test opens the lines in `TestScreens`, records the calculated values, and compares
 * them after each of four sorts in a form that ignores the order of the sorted rows. One `Random`
 * per seed drives both the sheet and the sorts, so adding or moving a draw changes what a seed
 * tests.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { TestScreens } from '../spreadsheet.test-model'

/** Returns the rows of a budget with groups, and the first row with data. */
function randomBudget(random: Random): { readonly rows: readonly string[]; readonly firstRow: number } {
  const rows: string[] = [
    ...random.pick([], ['Budget']),
    ...random.pick([], ['Rate|1.2']),
    ...random.pick([], ['|Plan||Real']),
    random.pick('Item|Jan|Feb|Mar|More', 'Item|2024|2025|2026|More'),
  ]
  // Row numbers count from 1 here, as in formulas. The heading is thus in row `firstRow - 1`,
  // which the model, counting from 0, calls `firstRow - 2`.
  const firstRow = rows.length + 1
  const add = random.pick('SUM(', 'SUBTOTAL(9,')
  const sumsOf = (first: number, last: number): string =>
    ['B', 'C', 'D', 'E'].map(column => `=${add}${column}${first}:${column}${last})`).join('|')
  for (const group of random.pick([1], [1, 2], [1, 2, 3])) {
    const first = rows.length + 1
    // Both ends are fixed before the loop adds rows. With 4 rows so far and a pick of 3, the group
    // covers rows 5 to 7 and its sums land in row 8.
    const last = rows.length + random.pick(2, 3, 5)
    for (let row = first; row <= last; row++) {
      const amounts = [random.pick(7, 8, 9, 'none'), random.below(90), random.below(90)]
      const more = random.pick(random.below(90), `=SUM(B${row}:D${row})`, `=C${random.pick(first, last, firstRow)}*2`)
      rows.push([`${random.pick('a', 'b', 'c')}${row}`, ...amounts, more].join('|'))
    }
    rows.push(`Sum ${group}|${sumsOf(first, last)}`)
  }
  return { rows, firstRow }
}

test.each(Array.from({ length: 40 }, (_, seed) => seed))(
  'sorting a random budget changes no total and no value of an item, seed %i',
  async seed => {
    const random = new Random(seed)
    const { rows, firstRow } = randomBudget(random)
    const screens = await TestScreens.open({ Sheet1: rows })
    const { editor, sheet } = screens
    // Sorting the joined rows makes the comparison independent of their order. The row number in
    // each item's name keeps items apart, so a different amount beside an item still shows up.
    const values = (): string[] =>
      rows
        .map((_, row) =>
          [0, 1, 2, 3, 4].map(c => sheet.visitCell(row, c, cell => cell?.text ?? cell?.number)).join('|'),
        )
        .sort()
    const before = values()
    const sorts = {
      list: (column: string) => {
        screens.select(`${column}${firstRow}`)
        editor.zyl_sortCells(random.pick(true, false), true)
      },
      selection: () => {
        screens.select(`A1:E${rows.length}`)
        editor.zyl_sortCells(random.pick(true, false), false)
      },
      filter: (column: string) => {
        screens.select(`A${firstRow}`)
        editor.zyl_setFilter(true)
        expect(sheet.autoFilter?.ref?.r1).toBe(firstRow - 2)
        editor.zyl_sortByColumn({ cellId: `${column}${firstRow - 1}`, displayName: undefined }, {})
      },
    }
    for (let step = 0; step < 4; step++) {
      sorts[random.pick('list', 'selection', 'filter')](random.pick('A', 'B', 'C', 'E'))
      expect(values()).toEqual(before)
      // The comparison above ignores positions and would miss a heading that moved, so the rows
      // above the data are also checked in place.
      expect(screens.rows(`A1:E${firstRow - 1}`)).toEqual(rows.slice(0, firstRow - 1))
    }
    screens.undoAll()
  },
)

/** Returns a list of orders or payments with totals, and sometimes with the prices that it uses above or below it. */
function randomList(random: Random): {
  readonly rows: readonly string[]
  readonly firstRow: number
  readonly lastRow: number
  /** Whether the last column has a running balance. */
  readonly hasBalance: boolean
} {
  // The slice may drop the heading, but it keeps `c`, `a` and `b`, the only items in the data
  // rows, so each lookup has a price to find.
  const prices = ['Item|Price', 'c|4', 'a|6', 'b|5', 'd|1', 'f|2', 'e|3'].slice(random.below(2), random.pick(4, 7))
  const [place, gap] = [random.pick('above', 'below', 'nowhere'), random.pick([], [''])]
  const title = random.pick([], ['Orders'], ['Orders', ''])
  const head = [...title, ...(place === 'above' ? [...prices, ...gap] : []), 'Who|Count|Item|Result']
  const first = head.length + 1
  const last = head.length + random.pick(3, 5, 8)
  const sum = `Sum|=SUM(B${first}:B${last})`
  const foot = random.pick(
    [],
    [sum],
    [sum, `Tax|=B${last + 1}*0.5`, `Total|=B${last + 1}+B${last + 2}`],
    ['a', 'b'].map((item, i) => `${item}|=COUNTIF(C$${first}:C$${last},A${last + 1 + i})`),
  )
  const below = [...foot, ...(place === 'below' ? [...gap, ...prices] : [])]
  // Prices below the list end in the last row. Those above end before the gap and the heading:
  // with no title, 4 price lines and a blank one, `head` has 6 rows and the prices end in row 6 -
  // 1 - 1 = 4.
  const lastPrice = place === 'below' ? last + below.length : head.length - gap.length - 1
  const cellsOf = (column: string): string => `${column}$${lastPrice - prices.length + 1}:${column}$${lastPrice}`
  const lookups = [
    (row: number) => `=B${row}*VLOOKUP(C${row},${cellsOf('A').replace(':A', ':B')},2,FALSE)`,
    (row: number) => `=INDEX(${cellsOf('B')},MATCH(C${row},${cellsOf('A')},0))`,
  ] as const
  // The last formula reads a row of the list that is often another one: with `first` 2 and `last`
  // 4, row 4 reads B2, as 12 % 2 is 0. The divisor is at least 2.
  const others = [
    (row: number) => `=B${row}*2`,
    (row: number) => `=B${row}/SUM(B$${first}:B$${last})`,
    (row: number) => `=RANK(B${row},B$${first}:B$${last})`,
    (row: number) => `=COUNTIF(C:C,C${row})`,
    (row: number) => `=B${first + ((row * 3) % (last - first))}+1`,
  ] as const
  const hasBalance = place === 'nowhere' && random.pick(true, false)
  const balance = (row: number): string => (row === first ? '100' : `=D${row - 1}+B${row}`)
  const formula = hasBalance ? balance : place === 'nowhere' ? random.pick(...others) : random.pick(...lookups)
  const data = Array.from({ length: last - first + 1 }, (_, i) => {
    const item = random.pick('a', 'b', 'c')
    return `${random.pick('x', 'y', 'z')}${i}|${random.below(90)}|${item}|${formula(first + i)}`
  })
  // The row with the opening balance stays in place.
  return { rows: [...head, ...data, ...below], firstRow: hasBalance ? first + 1 : first, lastRow: last, hasBalance }
}

test.each(Array.from({ length: 60 }, (_, seed) => seed))(
  'sorting a random list sorts all its rows, and changes no value in a row or elsewhere, seed %i',
  async seed => {
    const random = new Random(seed)
    const { rows, firstRow, lastRow, hasBalance } = randomList(random)
    const screens = await TestScreens.open({ Sheet1: rows })
    const { editor, sheet } = screens
    const valueAt = (row: number, column: number): string | number =>
      sheet.visitCell(row - 1, column, cell => cell?.text ?? cell?.number ?? '')
    const read = (): readonly string[] => {
      const values = rows.map((_, i) => [0, 1, 2, 3].map(column => valueAt(i + 1, column)).join('|'))
      // Running balances depend on the order of rows, so they are cut off here. Only the last one
      // is compared, because it is the opening 100 plus the same counts in any order: 100, 105,
      // 112 may become 100, 107, 112.
      const data = values.slice(firstRow - 1, lastRow).map(row => (hasBalance ? row.replace(/[^|]*$/, '') : row))
      const lastBalance = hasBalance ? `${valueAt(lastRow, 3)}` : ''
      return [...values.slice(0, firstRow - 1), ...data.sort(), lastBalance, ...values.slice(lastRow)]
    }
    const before = read()
    for (let step = 0; step < 4; step++) {
      const [column, isDescending] = [random.below(3), random.pick(true, false)]
      const name = 'ABC'.charAt(column)
      const cell = `${name}${firstRow + random.below(lastRow - firstRow + 1)}`
      const selected = random.pick(cell, `${name}${firstRow}:${name}${lastRow}`, 'filter')
      screens.select(selected === 'filter' ? cell : selected)
      if (selected === 'filter') {
        editor.zyl_setFilter(true)
        // `r1` counts from 0 and cell names from 1. It has to be read while the filter is still
        // on.
        const button = `${name}${sheet.autoFilter!.ref!.r1 + 1}`
        editor.zyl_sortByColumn({ cellId: button, displayName: undefined }, { isDescending })
        editor.zyl_setFilter(false)
      } else {
        editor.zyl_sortCells(isDescending, true)
      }
      expect(read()).toEqual(before)
      const keys = Array.from({ length: lastRow - firstRow + 1 }, (_, i) => valueAt(firstRow + i, column))
      // Only the sorted column is checked, so rows with equal keys may come in any order. Names
      // end in a single digit, so plain string comparison ranks them correctly.
      const sorted = keys.toSorted((one, other) => (one === other ? 0 : one < other ? -1 : 1))
      expect(keys).toEqual(isDescending ? sorted.reverse() : sorted)
    }
    screens.undoAll()
  },
)
