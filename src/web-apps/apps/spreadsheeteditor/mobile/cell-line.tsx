import { observer } from 'mobx-react-lite'
import { useCallback, useEffect, useRef, useState } from 'react'
import { useServices } from '../../common/mobile/services/services-context'
import { IconButton } from '../../common/mobile/ui/buttons'
import { SpokenText } from '../../common/mobile/ui/spoken-text'
import { listenToSpreadsheet, spreadsheetOf } from './controller/spreadsheet'
import { openAddPanel } from './screens/add/add-options'
import './around-grid.css'

/** What the field of the line is used for. With `reading`, it only shows more of a long text. */
type FieldState = 'closed' | 'reading' | 'text' | 'formula'

/** Line with the name of the selection and the text of the active cell, which can be edited here, too. */
export const CellLine = observer(function CellLine() {
  const services = useServices()
  const { notifications, translation, stores } = services
  const [name, setName] = useState('')
  const [state, setState] = useState<FieldState>('closed')
  const field = useRef<HTMLTextAreaElement>(null)
  const text = (key: string) => translation.t(`View.Edit.${key}`)

  /** Fits the height of the field to its text while it is used. The style sheet sets the greatest height. */
  const fit = useCallback(() => {
    const { current } = field
    if (!current) return
    current.style.height = ''
    if (current.dataset['state'] !== 'closed') current.style.height = `${current.scrollHeight}px`
    // A closed field shows the beginning of its text, and can't be scrolled by a finger.
    else current.scrollTo(0, 0)
  }, [])
  useEffect(fit, [fit, state])
  useEffect(() => {
    window.addEventListener('resize', fit)
    return () => window.removeEventListener('resize', fit)
  }, [fit])

  useEffect(() => {
    const readName = () => setName(spreadsheetOf(services)?.zyl_getSelectionName() ?? '')
    const listen = () => {
      const editor = spreadsheetOf(services)
      editor?.zyl_registerCallback('zyl_onSelectionChanged', readName)
      editor?.zyl_registerCallback('zyl_onSelectionNameChanged', setName)
      editor?.zyl_registerCallback('zyl_onEditCell', setState)
      editor?.zyl_registerCallback('zyl_onFunctionCompletion', fit)
      editor?.zyl_registerCallback('zyl_onDocumentReplaced', connect)
    }
    const connect = () => spreadsheetOf(services)?.zyl_setCellInput(field.current ?? undefined)
    notifications.on('engineCreated', listen)
    notifications.on('document:ready', connect)
    return () => {
      notifications.off('engineCreated', listen)
      notifications.off('document:ready', connect)
    }
  }, [services, notifications, fit])

  const isEditing = state === 'text' || state === 'formula'
  const endEditing = (isGivenUp = false) => {
    const editor = spreadsheetOf(services)
    editor?.zyl_closeCellEditor(isGivenUp)
    // A button that was pressed by a key or a screen reader has the focus, and disappears now.
    if (document.activeElement?.closest('.cell-line-buttons')) editor?.textInput?.focusForKeys()
  }
  const chooseFunction = () => openAddPanel(services, { tab: 'function', button: '#btn-function' })
  return (
    <div className="cell-line">
      <NameBox name={name} label={text('textNameBox')} />
      {/* Pressing these buttons doesn't take the focus away from the typed text, so the keyboard stays open. */}
      <div className="cell-line-buttons" onMouseDown={event => event.preventDefault()}>
        {isEditing && (
          <>
            <IconButton icon="close" label={text('textGiveUp')} onClick={() => endEditing(true)} />
            <IconButton icon="check" label={text('textTakeOver')} onClick={() => endEditing()} />
          </>
        )}
        {isEditing && stores.storeAppOptions.isEdit && (
          <IconButton id="btn-function" icon="function" label={text('textInsertFunction')} onClick={chooseFunction} />
        )}
      </div>
      <textarea
        ref={field}
        className="cell-text"
        data-state={state}
        rows={1}
        aria-label={text('textCellContent')}
        autoCapitalize="off"
        autoComplete="off"
        spellCheck={false}
        readOnly={!stores.storeAppOptions.canEditText}
        onFocus={event => event.target.readOnly && setState('reading')}
        onBlur={() => state === 'reading' && setState('closed')}
      />
      <SpokenCells />
    </div>
  )
})

/** Tells screen readers which cells are selected, and what they display, because the grid is only a picture. */
function SpokenCells() {
  const services = useServices()
  const [text, setText] = useState('')
  useEffect(
    () => listenToSpreadsheet(services, { zyl_onSelectionChanged: info => setText(info.spokenText) }),
    [services],
  )
  return <SpokenText text={text} />
}

/** Field with the name of the selection. Entering a reference or a defined name selects its cells. */
function NameBox({ name, label }: { readonly name: string; readonly label: string }) {
  const services = useServices()
  const [typed, setTyped] = useState<string>()
  const leave = (target: HTMLInputElement) => {
    setTyped(undefined)
    target.blur()
    // The next typed text goes into the cell.
    spreadsheetOf(services)?.textInput?.focusAsNeeded()
  }
  return (
    <input
      className="name-box"
      type="text"
      aria-label={label}
      autoCapitalize="characters"
      autoComplete="off"
      enterKeyHint="go"
      spellCheck={false}
      value={typed ?? name}
      onFocus={event => event.target.select()}
      onChange={event => setTyped(event.target.value)}
      onKeyDown={event => {
        if (event.key !== 'Enter' && event.key !== 'Escape') return
        // Without this call, the cell would react to the key, too.
        event.preventDefault()
        if (event.key === 'Enter' && typed !== undefined) spreadsheetOf(services)?.zyl_setWorksheetRange(typed)
        leave(event.currentTarget)
      }}
      onBlur={() => setTyped(undefined)}
    />
  )
}
