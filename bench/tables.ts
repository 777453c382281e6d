/*
 * Times layout, editing and hit tests in tables of growing length, then measures the heap that an
 * empty cell takes. Each table is filled without history and put into a container with practically
 * no bottom, so its length isn't cut by a page. The steps for one size share that table and its
 * layout: edits come after the first layout, and the hit tests use the layout that the last edit
 * left.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { installTestFonts } from '../test/fonts'
import { History, useHistory } from '../src/engine/common/base/history/history'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { CBlockContainer } from '../src/engine/word/blocks/block-container'
import { recalculateContainer } from '../src/engine/word/blocks/container-layout'
import { typeTextIn } from '../src/engine/word/blocks/container-typing'
import { removeSelected } from '../src/engine/word/blocks/enter-and-delete'
import { Table } from '../src/engine/word/tables/table'
import '../src/engine/word/tables/table-block-element'
import { CDocTableCell } from '../src/engine/word/tables/table-cell'
import { getCellAtPoint } from '../src/engine/word/tables/table-hit-tests'
import '../src/engine/word/text/registrations'
import { medianTime, print } from './support/measure'

installTestFonts('gg')
const history = useHistory(new History())

const columns = 10
const grid = Array.from({ length: columns }, () => 20)

// The time for the first table includes loading everything that is needed.
for (const rows of [20, 100, 5_000]) {
  const container = new CBlockContainer(undefined, { frame: { x: 0, y: 0, xLimit: 200, yLimit: 1e9 } })
  const table = new Table(container, { rows, columns, grid })
  runWithoutHistory(() => {
    for (const { cells } of table.rows) {
      for (const cell of cells) typeTextIn(cell.content, cell.index === 0 ? 'a longer text' : 'text')
    }
  })
  container.putIn(0, [table])
  const start = performance.now()
  recalculateContainer(container)
  print(`first layout of ${rows} rows`, (rows * columns) / ((performance.now() - start) / 1000), 'cells/s')

  const { content } = table.rows[rows >> 1]!.cells[3]!
  // Wraps a step in one history action and lays the container out again, so the printed time
  // covers both.
  const edit = (step: () => void) => () => {
    history.startAction(0)
    step()
    history.finishAction()
    recalculateContainer(container)
  }
  // Typing and deleting take turns, so the cell never gains more than one letter, however many
  // calls are timed.
  let isLonger = false
  const type = edit(() => {
    isLonger = !isLonger
    if (isLonger) typeTextIn(content, 'x')
    else removeSelected(content, 'backwards')
  })
  print(`a letter typed among ${rows} rows`, medianTime(type), 'ms')
  const widest = table.rows[rows >> 1]!.cells[0]!.content
  print(
    `a letter that widens a column of ${rows} rows`,
    medianTime(
      edit(() => typeTextIn(widest, 'x')),
      5,
    ),
    'ms',
  )

  const { bottom } = table.layout.parts[0]!
  const hits = 10_000
  const hit = (): void => {
    // The points are spread evenly from the top to just above the bottom, so early and late rows
    // are hit alike. A median of 5 ms prints as 5 × 1000 / 10,000 = 0.5 µs.
    for (let i = 0; i < hits; i++) getCellAtPoint(table, 100, (bottom * i) / hits, 0)
  }
  print(`a hit test in ${rows} rows`, (medianTime(hit, 5) * 1000) / hits, 'µs')
}

const created: CDocTableCell[] = []
const cells = 20_000
setFlagsFromString('--expose-gc')
/**
 * The flag is set while the program is already running, and `gc` appears only in contexts made
 * after that, hence the new context.
 */
const collectGarbage = runInNewContext('gc') as () => void
collectGarbage()
const before = process.memoryUsage().heapUsed
// The array keeps the cells reachable, so the second collection can't free them. Its own slots
// count in the result too.
for (let i = 0; i < cells; i++) created.push(new CDocTableCell())
collectGarbage()
print('an empty cell', (process.memoryUsage().heapUsed - before) / cells, 'bytes')
