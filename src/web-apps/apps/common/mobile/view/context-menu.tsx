import { observer } from 'mobx-react-lite'
import { useCallback, useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { EngineEvents } from '../../../../../engine/common/editor/event-registry'
import { Icon } from '../icons/icon'
import { useServices } from '../services/services-context'
import { PopMenu } from '../ui/panels'
import { editingArea, placeAreaTarget } from '../utils/editing-area'
import { popoverPlace } from './popover-place'
import { type LabelColor, UserNameTips } from './user-name-tips'

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** Raised to show the name of another user, whose cursor is at this point. */
    zyl_onShowForeignCursorLabel: [userId: string, x: number, y: number, color: LabelColor]
    zyl_onHideForeignCursorLabel: [userId: string]
  }
}

declare module '../services/contracts' {
  interface NotificationArguments {
    /** Triggered when something else is about to open over the document. */
    'contextMenu:close': []
  }
}

export interface MenuItem {
  readonly caption: string
  /** Action of the item. "showActionSheet" opens the further commands. */
  readonly event: string
  /** Icon that is shown instead of the caption. */
  readonly icon?: string
}

/** Whether these items fit side by side on the screen. */
export type MenuFit = (items: readonly MenuItem[]) => boolean

/** Commands that an application offers for the touched part of the document. */
export interface ContextMenuCommands {
  initMenuItems(fits: MenuFit): readonly MenuItem[]
  initExtraItems(fits: MenuFit): readonly MenuItem[]
  onMenuItemClick(event: string): void
  isUserVisible(userId: string): boolean
  getUserName(userId: string): string
}

const TARGET_ID = 'idx-context-menu-target'
const POPOVER_ID = 'idx-context-menu-popover'
const OUT_OF_SIGHT = { x: -10_000, y: -10_000, height: 0 }

export const ContextMenu = observer(function ContextMenu({ commands }: { readonly commands: ContextMenuCommands }) {
  const { editorApi, notifications, extension, dialogs, openPanels, translation } = useServices()
  const [items, setItems] = useState<readonly MenuItem[]>([])
  const [extraItems, setExtraItems] = useState<readonly MenuItem[]>([])
  const [isOpen, setIsOpen] = useState(false)
  const findPlace = useRef<EngineEvents['zyl_onShowPopMenu'][3]>(undefined)
  const close = useCallback(() => {
    setIsOpen(false)
    placeAreaTarget(TARGET_ID, OUT_OF_SIGHT)
  }, [])

  useEffect(() => {
    let tips: UserNameTips | undefined
    const show = (...[x, y, height = 0, findNewPlace]: EngineEvents['zyl_onShowPopMenu']) => {
      if (openPanels.isDocumentCovered) return
      const found = commands.initMenuItems(fitsOnScreen)
      if (found.length === 0) return
      placeAreaTarget(TARGET_ID, { x, y, height })
      findPlace.current = findNewPlace
      setItems(found)
      setExtraItems(commands.initExtraItems(fitsOnScreen))
      setIsOpen(true)
      editorApi.get()?.zyl_enableKeyEvents(true, extension.documentType === 'cell')
    }
    // The menu must close immediately, because the engine may show it elsewhere in the same turn.
    const hide = () => flushSync(close)
    const showTip = (userId: string, x: number, y: number, color: LabelColor) => {
      if (commands.isUserVisible(userId)) tips?.show({ userId, name: commands.getUserName(userId), x, y, color })
    }
    const hideTip = (userId: string) => tips?.hide(userId)
    const listen = () => {
      notifications.off('document:ready', listen)
      const area = editingArea()
      if (area) tips = new UserNameTips(area)
      placeAreaTarget(TARGET_ID, OUT_OF_SIGHT)
      const editor = editorApi.get()
      editor?.zyl_registerCallback('zyl_onShowPopMenu', show)
      editor?.zyl_registerCallback('zyl_onHidePopMenu', hide)
      editor?.zyl_registerCallback('zyl_onShowForeignCursorLabel', showTip)
      editor?.zyl_registerCallback('zyl_onHideForeignCursorLabel', hideTip)
    }
    notifications.on('contextMenu:close', hide)
    if (editorApi.get()) listen()
    else notifications.on('document:ready', listen)
    return () => {
      notifications.off('contextMenu:close', hide)
      notifications.off('document:ready', listen)
      const editor = editorApi.get()
      editor?.zyl_unregisterCallback('zyl_onShowPopMenu', show)
      editor?.zyl_unregisterCallback('zyl_onHidePopMenu', hide)
      editor?.zyl_unregisterCallback('zyl_onShowForeignCursorLabel', showTip)
      editor?.zyl_unregisterCallback('zyl_onHideForeignCursorLabel', hideTip)
    }
  }, [commands, editorApi, notifications, extension, openPanels, close])

  // A touch elsewhere closes the menu, even on a button that opens a panel. So does typing, because the menu would
  // cover the text. Keyboards also insert whole words, without a key.
  useEffect(() => {
    if (!isOpen) return undefined
    const leave = (event: Event) => {
      const { target } = event
      if (!(target instanceof Element) || !target.closest(`#${POPOVER_ID}`)) close()
      // The document would also use the key, for example to leave a header.
      if (event instanceof KeyboardEvent && event.key === 'Escape') event.stopPropagation()
    }
    const events = ['pointerdown', 'keydown', 'beforeinput']
    for (const event of events) document.addEventListener(event, leave, { capture: true })
    return () => events.forEach(event => document.removeEventListener(event, leave, { capture: true }))
  }, [isOpen, close])

  // The menu follows the selection when a soft keyboard opens. On a phone that is turned, it may need other items.
  useEffect(() => {
    const area = editingArea()
    if (!isOpen || !area) return undefined
    const { innerWidth } = window
    const follow = () => {
      if (window.innerWidth !== innerWidth) return close()
      const place = findPlace.current?.()
      const menu = document.getElementById(POPOVER_ID)
      if (!place || !menu) return
      placeAreaTarget(TARGET_ID, place)
      placeMenu(menu)
    }
    // The observer that resizes the document is older, so it is called first.
    const areaObserver = new ResizeObserver(follow)
    areaObserver.observe(area)
    return () => areaObserver.disconnect()
  }, [isOpen, close])

  const run = (event: string) => {
    if (event === 'viewcomment' || event === 'addcomment') notifications.trigger(event)
    else commands.onMenuItemClick(event)
  }
  const choose = async (event: string) => {
    close()
    if (event !== 'showActionSheet') return run(event)
    const answer = await dialogs.chooseAction([
      extraItems.map(({ caption }) => ({ text: caption })),
      [{ text: translation.t('ContextMenu.menuCancel'), isBold: true }],
    ])
    const chosen = answer?.[0] === 0 ? extraItems[answer[1]] : undefined
    if (chosen) run(chosen.event)
  }

  return (
    <PopMenu
      id={POPOVER_ID}
      isOpen={isOpen}
      onClose={close}
      target={`#${TARGET_ID}`}
      label={translation.t('ContextMenu.textContextMenu')}
      place={placeMenu}
    >
      {items.map(({ caption, event, icon }) => (
        <button key={event} type="button" aria-label={caption} onClick={() => void choose(event)}>
          {icon === undefined ? caption : <Icon name={icon} />}
        </button>
      ))}
    </PopMenu>
  )
})

/** Measures the items as they will be shown, because phones can enlarge all texts. */
function fitsOnScreen(items: readonly MenuItem[]): boolean {
  const row = document.createElement('div')
  row.className = 'pop-menu pop-menu-items measured'
  for (const { caption } of items) row.append(Object.assign(document.createElement('button'), { textContent: caption }))
  document.body.append(row)
  const isCutOff = row.scrollWidth > row.clientWidth
  row.remove()
  return !isCutOff
}

/** Places the menu beside the selection, and never over the toolbar. */
function placeMenu(menu: HTMLElement): void {
  const anchor = document.getElementById(TARGET_ID)?.getBoundingClientRect()
  const room = editingArea()?.getBoundingClientRect()
  if (!anchor || !room) return
  const inset = (side: string) =>
    Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue(`--f7-safe-area-${side}`)) || 0
  const { left, top } = popoverPlace({
    anchor,
    popover: { width: menu.offsetWidth, height: menu.offsetHeight },
    room,
    pageWidth: window.innerWidth,
    insets: { left: inset('left'), right: inset('right') },
  })
  menu.style.left = `${left}px`
  menu.style.top = `${top}px`
}
