import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { storeWorksheets } from '../../stores/worksheets'

/** Shows how cells look also where the sheet's protection keeps that from being changed. */
export const FormatFields = observer(function FormatFields({ children }: { readonly children: ReactNode }) {
  return <fieldset disabled={storeWorksheets.wsProps['FormatCells'] === true}>{children}</fieldset>
})
