import { observer } from 'mobx-react-lite'
import { type PointerEvent, useEffect, useRef } from 'react'
import { useServices } from '../../common/mobile/services/services-context'
import { IconButton } from '../../common/mobile/ui/buttons'
import { spreadsheetOf } from './controller/spreadsheet'
import { FormulaHelp } from './function-pages'
import { InputMessage } from './input-message'
import { openSheetMenu } from './sheet-menu'
import { storeWorksheets } from './stores/worksheets'
import { useIsKeyboardOpen } from './keyboard-room'
import './around-grid.css'

/**
 * Sheet tabs below the grid, and help for typing, which is shown over it. The tabs are hidden while the soft keyboard
 * is open.
 */
export const BelowGrid = observer(function BelowGrid() {
  const isKeyboardOpen = useIsKeyboardOpen()
  return (
    <div className="below-grid">
      <FormulaHelp />
      <InputMessage />
      {!isKeyboardOpen && <SheetTabs />}
    </div>
  )
})

/** Duration of a long press, in ms. */
const longPress = 500

/** Distance that a finger may slide in a long press, in pixels. */
const maxSlide = 10

const SheetTabs = observer(function SheetTabs() {
  const services = useServices()
  const { translation, stores } = services
  const { visibleSheets, activeWorksheet, isWorkbookLocked } = storeWorksheets
  const active = useRef<HTMLButtonElement>(null)
  const press = useRef<ReturnType<typeof setTimeout>>(undefined)
  const pressed = useRef({ x: 0, y: 0 })
  const isMenuOpen = useRef(false)
  useEffect(() => {
    const show = () => active.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
    show()
    window.addEventListener('resize', show)
    return () => window.removeEventListener('resize', show)
  }, [activeWorksheet, visibleSheets])

  const mayChange = stores.storeAppOptions.isEdit && !stores.users.isDisconnected && !isWorkbookLocked
  const endPress = () => clearTimeout(press.current)
  // Browsers can report a long press as a right click, too, and its end as a click.
  const openMenu = async (index: number) => {
    endPress()
    if (!mayChange || isMenuOpen.current) return
    isMenuOpen.current = true
    await openSheetMenu(services, index).finally(() => (isMenuOpen.current = false))
  }
  const choose = (index: number) => {
    if (isMenuOpen.current) return
    if (index === activeWorksheet) void openMenu(index)
    else spreadsheetOf(services)?.zyl_showWorksheet(index)
  }
  const startPress = (index: number, { clientX: x, clientY: y }: PointerEvent) => {
    endPress()
    pressed.current = { x, y }
    press.current = setTimeout(() => void openMenu(index), longPress)
  }
  const movePress = ({ clientX, clientY }: PointerEvent) => {
    const { x, y } = pressed.current
    if (Math.hypot(clientX - x, clientY - y) > maxSlide) endPress()
  }
  return (
    // Pressing a tab doesn't take the focus away from the edited cell, so that a formula can refer to cells of another
    // sheet.
    <nav className="sheet-tabs" onMouseDown={event => event.preventDefault()}>
      <div className="sheet-tab-list" onScroll={endPress}>
        {visibleSheets.map(({ id, name, index, color }) => (
          <button
            key={id}
            ref={index === activeWorksheet ? active : undefined}
            type="button"
            className="sheet-tab"
            aria-current={index === activeWorksheet}
            style={color === undefined ? undefined : { boxShadow: `inset 0 -3px #${color}` }}
            onPointerDown={event => startPress(index, event)}
            onPointerMove={movePress}
            onPointerUp={endPress}
            onPointerCancel={endPress}
            onContextMenu={event => {
              event.preventDefault()
              void openMenu(index)
            }}
            onClick={() => choose(index)}
          >
            {name}
          </button>
        ))}
      </div>
      {mayChange && (
        <IconButton
          icon="insert"
          label={translation.t('Statusbar.textAddSheet')}
          onClick={() => spreadsheetOf(services)?.zyl_addWorksheet()}
        />
      )}
    </nav>
  )
})
