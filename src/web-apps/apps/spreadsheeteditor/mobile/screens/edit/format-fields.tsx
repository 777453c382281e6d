import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { storeWorksheets } from '../../stores/worksheets'

/** Disables its fields if the protection of the sheet forbids formatting. The format of the cells stays visible. */
export const FormatFields = observer(function FormatFields({ children }: { readonly children: ReactNode }) {
  return <fieldset disabled={storeWorksheets.wsProps['FormatCells'] === true}>{children}</fieldset>
})
