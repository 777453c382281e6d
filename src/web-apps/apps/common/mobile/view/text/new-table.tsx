import { useState } from 'react'
import { useServices } from '../../services/services-context'
import { TextButton } from '../../ui/buttons'
import { Rows } from '../../ui/rows'
import { CountRow } from './number-rows'
import { TableStyles } from './table-styles'

const [mostColumns, mostRows] = [20, 100]

interface NewTableProps {
  /** Called to insert the table. Without `styleName`, the table gets the default style. */
  readonly onInsert: (columns: number, rows: number, styleName?: string) => void
}

/** Asks for the size and the style of a new table. */
export function NewTable({ onInsert }: NewTableProps) {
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
      <TableStyles
        title={text('textInsertInStyle')}
        value={undefined}
        onChange={styleName => onInsert(columns, rows, styleName)}
      />
    </>
  )
}
