/*
 * Applies random sequences of table commands to a small table and checks after each step that its
 * structure is consistent. Each seed drives 25 steps of layout, random selection and one command,
 * and the serialized table is stored per undo point. Undo and redo are then compared with those
 * stored states. Finally the recorded changes are loaded into a freshly opened table, which must
 * end up with the same description.
 */
import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { History, useHistory } from '../../common/base/history/history'
import { changeBytes } from '../../common/base/history/sent-changes'
import { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import { resetEngine } from '../../common/base/reset-engine'
import type { CBlockContainer } from '../blocks/block-container'
import { recalculateContainer } from '../blocks/container-layout'
import { typeTextIn } from '../blocks/container-typing'
import { removeSelected } from '../blocks/enter-and-delete'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { mergeSelectedCells, splitSelectedCells } from './merge-and-split'
import { addColumns, addRows, removeColumns, removeRows } from './rows-and-columns'
import { cellAt, enterCell, selectCellRange } from './selected-cells'
import { Table } from './table'
import { repairVMerge } from './table-repair'
import { distributeRows } from './table-sizes'
import { columnCountOf, ownCells } from './table-structure'
import { describeTable, textTable } from './table.test-model'

/**
 * Resets the engine on each call, so whatever is needed from an earlier table's history has to be
 * read before calling it again.
 */
function open(): { table: Table; container: CBlockContainer; history: History } {
  resetEngine()
  installTestFonts('gg')
  const history = useHistory(new History())
  // Every row fills four columns, as the equal-width check needs: 'e;^;f>2' counts 1 + 1 + 2.
  const table = objectRegistry.whileLoading(() => textTable(['a;b;c;d', 'e;^;f>2', 'h>2;i;j', 'k;l;^;m']))
  return { table, container: containerOf(table.parent)!, history }
}

beforeAll(() => void open())

/** Returns everything that saving the table would write, as Base64. */
function bytesOf(table: Table): string {
  const stream = new MemoryStream()
  table.writeRecord(stream)
  for (const row of table.rows) {
    row.writeRecord(stream)
    for (const cell of row.cells) {
      cell.writeRecord(stream)
      cell.content.writeRecord(stream)
      for (const element of cell.content.content.filter(isParagraph)) {
        element.writeRecord(stream)
        for (const run of runsOf(element)) run.writeRecord(stream)
      }
    }
  }
  objectRegistry.drainReferencedObjects()
  return stream.toBase64()
}

function lettersOf(table: Table): string {
  // Strips spans, separators and merge marks, so 'e;^;f>2' leaves "ef". Sorting then makes the
  // result independent of where a merge or split moved the text.
  const text = describeTable(table)
    .join('')
    .replace(/>\d+|[;^¶]/g, '')
  return Array.from(text).toSorted().join('')
}

/**
 * `keepsText` marks commands after which the sorted letters must be unchanged. Merging is listed
 * twice, which gives it 2 chances in 12. Results are ignored, so the checks also cover commands
 * that refuse the selection, such as a merge of a single cell.
 */
const commands: readonly (readonly [
  name: string,
  keepsText: boolean,
  run: (table: Table, random: Random) => unknown,
])[] = [
  ['rows above', true, (table, random) => addRows(table, 'before', 1 + random.below(2))],
  ['rows below', true, table => addRows(table, 'after', 1)],
  ['columns on the left', true, table => addColumns(table, 'before', 1)],
  ['columns on the right', true, (table, random) => addColumns(table, 'after', 1 + random.below(2))],
  ['merge', true, table => mergeSelectedCells(table)],
  ['merge again', true, table => mergeSelectedCells(table)],
  ['split', true, (table, random) => splitSelectedCells(table, 1 + random.below(3), 1 + random.below(3))],
  ['equal rows', true, table => distributeRows(table)],
  ['remove rows', false, table => removeRows(table)],
  ['remove columns', false, table => removeColumns(table)],
  ['type', false, (table, random) => typeTextIn(containerOf(table.parent)!, random.pick('x', 'some words'))],
  ['delete', false, table => removeSelected(containerOf(table.parent)!, 'backwards')],
]

function selectSome(table: Table, random: Random): void {
  const randomPlace = () => {
    // The row is drawn first because merged columns give rows different numbers of cells.
    const row = random.below(table.rows.length)
    return { row, cell: random.below(table.rows[row]!.cells.length) }
  }
  const start = randomPlace()
  // Typing and deleting go through the container, so its cursor has to be on the table.
  containerOf(table.parent)!.cursor.index = table.index
  // A third of the draws place the cursor in a cell. Of the rest, a third select a range of one
  // cell, and the others range between two random places.
  if (random.below(3) === 0) enterCell(table, cellAt(table, start))
  else selectCellRange(table, start, random.below(3) === 0 ? start : randomPlace())
}

test.each(Array.from({ length: 8 }, (_, seed) => seed))(
  'seed %i: random commands leave a valid table, and can be undone, redone and sent',
  seed => {
    const random = new Random(seed)
    const { table, container, history } = open()
    const states = [bytesOf(table)]
    for (let step = 0; step < 25; step++) {
      // `getRowDescriptions` prefers laid-out column edges to the stored grid, so the layout is
      // refreshed before each command.
      recalculateContainer(container)
      selectSome(table, random)
      const [name, keepsText, run] = commands[random.below(commands.length)]!
      const before = describeTable(table)
      const letters = lettersOf(table)
      // Built before the command runs, because the command can change both the selection and the
      // table.
      const after = `${name} at ${JSON.stringify(table.selection)} in\n${before.join('\n')}\ngave\n`
      history.createPoint()
      run(table, random)
      const now = `${after}${describeTable(table).join('\n')}`
      if (keepsText) expect(lettersOf(table), now).toBe(letters)
      expect(new Set(table.rows.map(columnCountOf)).size, now).toBe(1)
      expect(table.grid.length, now).toBe(columnCountOf(table.rows[0]!))
      expect(ownCells(table).includes(table.currentCell!), now).toBe(true)
      const bytes = bytesOf(table)
      // The repair must find nothing to change in a table that a command has left behind.
      repairVMerge(table)
      expect(bytesOf(table) === bytes, now).toBe(true)
      // The state after point n belongs at n + 1, since entry 0 is the initial table. With index 0
      // the array is cut to one entry and the bytes land at 1. Cutting also drops entries that the
      // current index no longer reaches.
      states.length = history.index + 1
      states.push(bytes)
    }
    const text = describeTable(table)
    while (history.undo()) expect(bytesOf(table)).toBe(states[history.index + 1])
    while (history.canRedo()) {
      history.redo()
      expect(bytesOf(table)).toBe(states[history.index + 1])
    }
    // Collected after everything is redone, so that the changes lead to the state described by
    // `text`.
    const sent = changeBytes(history)
    const other = open()
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(describeTable(other.table)).toEqual(text)
  },
)
