/*
 * Shows switches for the header or footer at the cursor, and the page number at which its section
 * starts. The values come from the format in the selection store, and a change goes straight to
 * the editor as a command. The page keeps no state of its own, so a switch moves once the store
 * holds the new format.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Rows, SwitchRow } from '../../../../common/mobile/ui/rows'
import { wordEditorOf } from '../../controller/word-document'
import { storeSelectionFormat } from '../../../../common/mobile/view/text/selection-format'
import { CountRow } from '../../../../common/mobile/view/text/number-rows'

/**
 * Lower limit of the start number, and also the number used when the header names no first page
 * number.
 */
const firstNumber = 1
const lastNumber = 2_147_483_646

/** Settings for the pages that share the current header or footer, and for the page numbers of the section. */
export const HeaderFooterPage = observer(function HeaderFooterPage() {
  const services = useServices()
  const { header } = storeSelectionFormat.format ?? {}
  const text = (name: string) => services.translation.t(`Edit.${name}`)
  const editor = () => wordEditorOf(services)
  if (!header) return null
  // A negative start number means that the numbers continue from the section before. With
  // startNumber -1 and firstPageNumber 5, the switch is on and the number row is hidden; switching
  // it off sends 5, and switching it on again sends -1. The link to the previous section stays
  // undefined where it doesn't apply, which hides its switch.
  const { startNumber = -1, firstPageNumber = firstNumber, isLinkedToPrevious } = header
  return (
    <>
      <Rows>
        <SwitchRow
          title={text('textDifferentFirstPage')}
          isOn={header.hasDifferentFirstPage ?? false}
          onChange={isOn => editor()?.HeadersAndFooters_DifferentFirstPage(isOn)}
        />
        <SwitchRow
          title={text('textDifferentOddAndEvenPages')}
          isOn={header.hasDifferentOddAndEven ?? false}
          onChange={isOn => editor()?.HeadersAndFooters_DifferentOddandEvenPage(isOn)}
        />
        {typeof isLinkedToPrevious === 'boolean' && (
          <SwitchRow
            title={text('textSameAsPrevious')}
            isOn={isLinkedToPrevious}
            onChange={isOn => editor()?.HeadersAndFooters_LinkToPrevious(isOn)}
          />
        )}
      </Rows>
      <Rows title={text('textPageNumbers')}>
        <SwitchRow
          title={text('textContinueNumbers')}
          isOn={startNumber < 0}
          onChange={isOn => editor()?.zyl_SetSectionStartPage(isOn ? -1 : firstPageNumber)}
        />
        {startNumber >= 0 && (
          <CountRow
            title={text('textStartAt')}
            count={startNumber}
            least={firstNumber}
            most={lastNumber}
            onChange={number => editor()?.zyl_SetSectionStartPage(number)}
          />
        )}
      </Rows>
    </>
  )
})
