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
  const firstRow = rows.length + 1
  const add = random.pick('SUM(', 'SUBTOTAL(9,')
  const sumsOf = (first: number, last: number): string =>
    ['B', 'C', 'D', 'E'].map(column => `=${add}${column}${first}:${column}${last})`).join('|')
  for (const group of random.pick([1], [1, 2], [1, 2, 3])) {
    const first = rows.length + 1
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
      expect(screens.rows(`A1:E${firstRow - 1}`)).toEqual(rows.slice(0, firstRow - 1))
    }
    screens.undoAll()
  },
)
