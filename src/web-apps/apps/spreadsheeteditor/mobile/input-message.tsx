import { useEffect, useState } from 'react'
import type { SelectionInfo } from '../../../../engine/cell/view/book/selection-info'
import type { InputMessage as Message } from '../../../../engine/cell/model/validation/list-entries'
import { useServices } from '../../common/mobile/services/services-context'
import { type CellEdges, usePlaceBesideCell } from './beside-cell'
import { listenToSpreadsheet, spreadsheetOf } from './controller/spreadsheet'

interface ShownMessage extends Message {
  readonly cell: CellEdges | undefined
  /** Whether the user has hidden the message. It stays hidden while cells with the same message are selected. */
  readonly isHidden: boolean
}

/** Message of the selected cell about what to type there, shown over the sheet. A tap hides it. */
export function InputMessage() {
  const services = useServices()
  const [message, setMessage] = useState<ShownMessage>()
  const [isFormula, setIsFormula] = useState(false)
  useEffect(() => {
    const select = ({ inputMessage: next }: SelectionInfo) => {
      const box = next && spreadsheetOf(services)?.zyl_getActiveCellCoord()
      const cell = box && { top: box.y, bottom: box.y + box.height }
      setMessage(last => {
        const isSame = last?.title === next?.title && last?.text === next?.text
        return next && { ...next, cell, isHidden: isSame && last?.isHidden === true }
      })
    }
    const edit = (state: string) => setIsFormula(state === 'formula')
    return listenToSpreadsheet(services, { zyl_onSelectionChanged: select, zyl_onEditCell: edit })
  }, [services])
  const element = usePlaceBesideCell(services, false, message?.cell)
  // The help for formulas is shown in the same place.
  const isShown = message && !message.isHidden && !isFormula
  return (
    <div role="status">
      {isShown && (
        // Pressing the message doesn't take the focus away from the typed text.
        <div
          ref={element}
          className="input-message"
          onMouseDown={event => event.preventDefault()}
          onClick={() => setMessage({ ...message, isHidden: true })}
        >
          {message.title && <b>{message.title}</b>}
          {message.text}
        </div>
      )}
    </div>
  )
}
