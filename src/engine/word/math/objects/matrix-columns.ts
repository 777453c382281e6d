import { MathAlignment } from '../math-kinds'
import { CMathMatrixColumnProps, type CMathMatrixProps } from './object-props'

/** Neighbouring columns with the same alignment. */
interface ColumnRun {
  readonly count: number
  readonly alignment: MathAlignment
}

/** Returns the groups of columns. Invalid counts are replaced by 1. */
function runsOfColumns({ columns = [] }: Readonly<CMathMatrixProps>): readonly ColumnRun[] {
  return columns.map(({ count = 1, alignment = MathAlignment.Centre }) => ({ count: Math.max(count, 1), alignment }))
}

/** Returns the number of columns in a matrix with the given number of cells. */
export function matrixColumnCount(props: Readonly<CMathMatrixProps>, cells: number): number {
  const named = runsOfColumns(props).reduce((sum, { count }) => sum + count, 0)
  const counted = named > 0 ? named : Math.ceil(cells / Math.max(props.rowCount ?? 1, 1))
  return Math.max(Math.min(counted, cells), 1)
}

export function matrixColumnAlignment(props: Readonly<CMathMatrixProps>, column: number): MathAlignment {
  const runs = runsOfColumns(props)
  let end = 0
  return (runs.find(({ count }) => (end += count) > column) ?? runs.at(-1))?.alignment ?? MathAlignment.Centre
}

/** Sets the alignment of a single column. `props` must be a copy that isn't shared yet. */
export function setMatrixColumnAlign(props: CMathMatrixProps, alignment: MathAlignment, column: number): void {
  changeColumn(props, column, () => [{ count: 1, alignment }])
}

/** Adds a column beside another one, with the same alignment. */
export function addMatrixColumn(props: CMathMatrixProps, column: number): void {
  changeColumn(props, column, ({ alignment }) => [{ count: 2, alignment }])
}

export function removeMatrixColumn(props: CMathMatrixProps, column: number): void {
  changeColumn(props, column, () => [])
}

function changeColumn(props: CMathMatrixProps, column: number, change: (run: ColumnRun) => readonly ColumnRun[]): void {
  const runs = runsOfColumns(props)
  let start = 0
  const changed = runs.flatMap((run, i) => {
    const { count, alignment } = run
    const first = start
    start += count
    const isLast = i === runs.length - 1
    if (column < first || (column >= start && !isLast)) return [run]
    const before = Math.min(column - first, count - 1)
    return [{ count: before, alignment }, ...change(run), { count: count - before - 1, alignment }]
  })
  props.columns = changed.filter(({ count }) => count > 0).map(run => new CMathMatrixColumnProps(run))
}
