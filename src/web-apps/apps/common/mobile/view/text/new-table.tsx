import { useServices } from '../../services/services-context'
import { TableSize } from './table-size'
import { TableStyles } from './table-styles'

const mostRows = 100

interface NewTableProps {
  /** Called to insert the table. Without `styleName`, the table gets the default style. */
  readonly onInsert: (columns: number, rows: number, styleName?: string) => void
}

/** Asks for the size and the style of a new table. */
export function NewTable({ onInsert }: NewTableProps) {
  const { translation } = useServices()
  return (
    <TableSize mostRows={mostRows} onInsert={(columns, rows) => onInsert(columns, rows)}>
      {(columns, rows) => (
        <TableStyles
          title={translation.t('Add.textInsertInStyle')}
          value={undefined}
          onChange={styleName => onInsert(columns, rows, styleName)}
        />
      )}
    </TableSize>
  )
}
