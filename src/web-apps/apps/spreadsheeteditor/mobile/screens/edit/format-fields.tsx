import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { storeWorksheets } from '../../stores/worksheets'

/**
 * Disables the contained fields if the protection of the sheet forbids formatting. They still show the format of the
 * cells.
 */
export const FormatFields = observer(function FormatFields({ children }: { readonly children: ReactNode }) {
  return <fieldset disabled={storeWorksheets.wsProps['FormatCells'] === true}>{children}</fieldset>
})
