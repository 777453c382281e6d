import { type ReactNode, useState } from 'react'
import { useServices } from '../../services/services-context'
import { TextButton } from '../../ui/buttons'
import { Rows } from '../../ui/rows'
import { CountRow } from './number-rows'

const mostColumns = 20

interface TableSizeProps {
  readonly mostRows: number
  readonly onInsert: (columns: number, rows: number) => void
  /** Returns what is shown below the button, such as other ways to insert a table of this size. */
  readonly children?: (columns: number, rows: number) => ReactNode
}

/** Asks for the size of a new table, and inserts it. */
export function TableSize({ mostRows, onInsert, children }: TableSizeProps) {
  const { translation } = useServices()
  const [columns, setColumns] = useState(3)
  const [rows, setRows] = useState(3)
  const text = (name: string) => translation.t(`Add.${name}`)
  return (
    <>
      <Rows>
        <CountRow title={text('textColumns')} count={columns} most={mostColumns} onChange={setColumns} />
        <CountRow title={text('textRows')} count={rows} most={mostRows} onChange={setRows} />
      </Rows>
      <div className="page-buttons">
        <TextButton isMain text={text('textInsertTable')} onClick={() => onInsert(columns, rows)} />
      </div>
      {children?.(columns, rows)}
    </>
  )
}
