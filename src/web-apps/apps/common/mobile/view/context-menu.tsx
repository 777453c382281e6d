import { f7, Link, Popover } from 'framework7-react'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { Icon } from '../icons/icon'
import { useServices } from '../main/services-context'
import { popoverPlace } from './popover-place'
import { type LabelColor, UserNameTips } from './user-name-tips'

declare module '../../../../../engine/common/editor/event-registry' {
  interface EngineEvents {
    /** The user has tapped on something that has commands; the point is in pixels of the editing area. */
    zyl_onShowPopMenu: [x: number, y: number]
    zyl_onHidePopMenu: []
    /** The cursor of another user stands there. */
    zyl_onShowForeignCursorLabel: [userId: string, x: number, y: number, color: LabelColor]
    zyl_onHideForeignCursorLabel: [userId: string]
  }
}

export interface MenuItem {
  readonly caption: string
  /** What the item does; "showActionSheet" opens the further commands. */
  readonly event: string
  /** Shown in place of the caption. */
  readonly icon?: string
}

/** The commands of an application for what is under the finger. */
export interface ContextMenuCommands {
  initMenuItems(): readonly MenuItem[]
  initExtraItems(): readonly MenuItem[]
  onMenuItemClick(event: string): void
  isUserVisible(userId: string): boolean
  getUserName(userId: string): string
}

const TARGET_ID = 'idx-context-menu-target'
const POPOVER_ID = 'idx-context-menu-popover'

export const ContextMenu = observer(function ContextMenu({ commands }: { readonly commands: ContextMenuCommands }) {
  const { editorApi, notifications, extension, dialogs, panels, translation, device } = useServices()
  const [items, setItems] = useState<readonly MenuItem[]>([])
  const [isListening, setIsListening] = useState(false)

  useEffect(() => {
    let tips: UserNameTips | undefined
    const show = (x: number, y: number) => {
      if (panels.isAnyOpen) return
      const found = commands.initMenuItems()
      if (found.length === 0) return
      const barBottom = document.querySelector('.subnavbar')?.getBoundingClientRect().bottom ?? 0
      const areaTop = document.getElementById('editor_sdk')?.getBoundingClientRect().top ?? 0
      parkTarget(x, Math.max(y, barBottom - areaTop))
      setItems(found)
      editorApi.get()?.zyl_enableKeyEvents(true, extension.documentType === 'cell')
    }
    const hide = () => setItems([])
    const showTip = (userId: string, x: number, y: number, color: LabelColor) => {
      if (commands.isUserVisible(userId)) tips?.show({ userId, name: commands.getUserName(userId), x, y, color })
    }
    const hideTip = (userId: string) => tips?.hide(userId)
    const listen = () => {
      const area = document.getElementById('editor_sdk')
      if (area) tips = new UserNameTips(area)
      parkTarget()
      setIsListening(true)
      const editor = editorApi.get()
      editor?.zyl_registerCallback('zyl_onShowPopMenu', show)
      editor?.zyl_registerCallback('zyl_onHidePopMenu', hide)
      editor?.zyl_registerCallback('zyl_onShowForeignCursorLabel', showTip)
      editor?.zyl_registerCallback('zyl_onHideForeignCursorLabel', hideTip)
    }
    if (editorApi.get()) listen()
    else notifications.on('document:ready', listen)
    return () => {
      notifications.off('document:ready', listen)
      const editor = editorApi.get()
      editor?.zyl_unregisterCallback('zyl_onShowPopMenu', show)
      editor?.zyl_unregisterCallback('zyl_onHidePopMenu', hide)
      editor?.zyl_unregisterCallback('zyl_onShowForeignCursorLabel', showTip)
      editor?.zyl_unregisterCallback('zyl_onHideForeignCursorLabel', hideTip)
    }
  }, [commands, editorApi, notifications, extension, panels])

  const isOpen = items.length > 0
  useEffect(() => (isOpen ? panels.opened(() => setItems([])) : undefined), [isOpen, panels])

  const choose = async (event: string) => {
    setItems([])
    if (event !== 'showActionSheet') return commands.onMenuItemClick(event)
    const extra = commands.initExtraItems()
    const answer = await dialogs.chooseAction([
      extra.map(({ caption }) => ({ text: caption })),
      [{ text: translation.t('ContextMenu.menuCancel'), isBold: true }],
    ])
    const chosen = answer?.[0] === 0 ? extra[answer[1]] : undefined
    if (chosen) commands.onMenuItemClick(chosen.event)
  }

  // The kit looks for what a popover points at when it makes it.
  if (!isListening) return null
  return (
    <Popover
      id={POPOVER_ID}
      className="document-menu"
      opened={isOpen}
      targetEl={`#${TARGET_ID}`}
      backdrop={false}
      closeByBackdropClick={false}
      closeByOutsideClick={false}
      onPopoverOpen={() => device.android && placeAbove()}
      onPopoverClosed={() => {
        setItems([])
        parkTarget()
      }}
    >
      {items.map(({ caption, event, icon }) => (
        <Link key={event} aria-label={caption} onClick={() => void choose(event)}>
          {icon ? <Icon name={icon} /> : caption}
        </Link>
      ))}
    </Popover>
  )
})

/** The popover points at an invisible element of the editing area; without a point that lies out of sight. */
function parkTarget(x = -10_000, y = -10_000): void {
  const area = document.getElementById('editor_sdk')
  if (!area) return
  let target = document.getElementById(TARGET_ID)
  if (!target) {
    target = document.createElement('div')
    target.id = TARGET_ID
    target.style.position = 'absolute'
    area.append(target)
  }
  target.style.left = `${x}px`
  target.style.top = `${y}px`
}

/** Android's own selection menu stands below a selection, so this one goes above it. */
function placeAbove(): void {
  const popover = document.getElementById(POPOVER_ID)
  const target = document.getElementById(TARGET_ID)
  const page = f7.el.getBoundingClientRect()
  if (!popover || !target) return
  const anchor = target.getBoundingClientRect()
  const inset = (side: string) =>
    Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue(`--f7-safe-area-${side}`)) || 0
  const { left, top } = popoverPlace({
    anchor: { left: anchor.left - page.left, top: anchor.top - page.top },
    popover: { width: popover.offsetWidth, height: popover.offsetHeight },
    page: { width: page.width, height: page.height },
    insets: { left: inset('left'), right: inset('right') },
  })
  popover.style.left = `${left}px`
  popover.style.top = `${top}px`
}
