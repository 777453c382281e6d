/** Panels over the page. On a phone they open from below, and on a tablet beside the button that opened them. */

import { createContext, type ReactNode, useContext, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useServices } from '../services/services-context'
import { FailureGuard } from './failure-guard'
import { isKitStarted, kit, startKit } from './kit'
import { useLater } from './later'

interface PanelProps {
  readonly isOpen: boolean
  /** Called as soon as the panel closes, for whatever reason. */
  readonly onClose: () => void
  /**
   * Kind of panel on a phone. A popup takes the whole screen, and a sheet leaves the upper half to the document. A list
   * is a sheet that closes when the user touches anything else. The same is true of a drawer, which is also moved by a
   * handle in its content.
   */
  readonly phoneKind?: 'popup' | 'sheet' | 'list' | 'drawer'
  readonly phoneClass: string
  readonly tabletId: string
  /** Selector of the element at which the panel points on a tablet. */
  readonly target: string
  readonly tabletHeight?: number
  readonly children: ReactNode
}

const TABLET_HEIGHT = 410

/** Panel whose content only exists while it is visible. */
export function Panel(props: PanelProps) {
  const { phoneKind = 'popup', phoneClass, tabletId, tabletHeight = TABLET_HEIGHT, onClose, children, ...rest } = props
  const { device } = useServices()
  const content = <ClosePanel value={onClose}>{children}</ClosePanel>
  return device.isTablet ? (
    <KitPanel kind="popover" id={tabletId} className="popover" onClose={onClose} {...rest}>
      <div className="popover-arrow" />
      <div className="panel-content" style={{ height: tabletHeight }}>
        {content}
      </div>
    </KitPanel>
  ) : (
    <KitPanel
      kind={phoneKind}
      className={`${phoneKind === 'popup' ? 'popup' : 'sheet-modal'} ${phoneClass}`}
      onClose={onClose}
      {...rest}
    >
      {content}
    </KitPanel>
  )
}

interface PopupProps {
  readonly isOpen: boolean
  readonly onClose: () => void
  readonly className: string
  /** Whether the popup is opened from another panel, which stays open below it. */
  readonly liesOverPanels?: boolean
  readonly children: ReactNode
}

/** Popup that takes the whole screen of a phone, or the middle of a tablet's screen. Only its own buttons close it. */
export function Popup({ className, onClose, children, isOpen, liesOverPanels = false }: PopupProps) {
  const [kind, look] = liesOverPanels ? (['cover', 'popup over-panels'] as const) : (['popup', 'popup'] as const)
  return (
    <KitPanel kind={kind} className={`${look} ${className}`} isOpen={isOpen} onClose={onClose} target="">
      <ClosePanel value={onClose}>{children}</ClosePanel>
    </KitPanel>
  )
}

const ClosePanel = createContext(() => {})

/** Returns a function that closes the panel around the caller. */
export const useClosePanel = () => useContext(ClosePanel)

interface MenuProps {
  readonly isOpen: boolean
  readonly onClose: () => void
  readonly id: string
  readonly target: string
  /** Moves the menu after the UI kit has placed it. */
  readonly adjustPlace?: (menu: HTMLElement) => void
  readonly children: ReactNode
}

/** Row of commands beside a point of the document. The document can still be touched. */
export function PopMenu({ children, ...rest }: MenuProps) {
  return (
    <KitPanel kind="menu" className="popover pop-menu" {...rest}>
      <div className="popover-arrow" />
      <div className="pop-menu-items">{children}</div>
    </KitPanel>
  )
}

interface KitPanelProps {
  readonly kind: 'popup' | 'cover' | 'sheet' | 'list' | 'drawer' | 'popover' | 'menu'
  readonly isOpen: boolean
  readonly onClose: () => void
  readonly target: string
  readonly id?: string
  readonly className: string
  readonly adjustPlace?: (panel: HTMLElement) => void
  readonly children: ReactNode
}

/** Whether panels can already open. The first one has to wait until the UI kit is loaded. */
export function usePanelKit(isWanted: boolean, giveUp: () => void): boolean {
  useLater(startKit, isWanted && !isKitStarted(), giveUp)
  return isKitStarted()
}

/** Panel that has no elements while it is closed. After closing, it keeps them until it has moved out of sight. */
function KitPanel(props: KitPanelProps) {
  const [isShown, setIsShown] = useState(false)
  const canOpen = usePanelKit(props.isOpen, props.onClose)
  if (props.isOpen && canOpen && !isShown) setIsShown(true)
  if (!isShown) return null
  return createPortal(<ShownPanel {...props} onGone={() => setIsShown(false)} />, kit().el)
}

function ShownPanel(props: KitPanelProps & { readonly onGone: () => void }) {
  const { kind, isOpen, target, id, className, children } = props
  const { openPanels } = useServices()
  const element = useRef<HTMLDivElement>(null)
  const panel = useRef<ReturnType<typeof createPanel>>(undefined)
  const isGone = useEffectEvent(props.onGone)
  const isClosing = useEffectEvent(props.onClose)
  const adjustPlace = useEffectEvent(() => element.current && props.adjustPlace?.(element.current))

  useLayoutEffect(() => {
    if (!element.current) return undefined
    const created = createPanel(kind, {
      el: element.current,
      targetEl: target,
      on: { close: () => isClosing(), closed: () => isGone() },
    })
    panel.current = created
    return () => {
      // If the panel is removed while it is open, the UI kit's shade over the page must not stay.
      if (created.opened) created.close(false)
      created.destroy()
    }
  }, [kind, target])

  useLayoutEffect(() => {
    if (!isOpen) return undefined
    panel.current?.open(kind !== 'cover')
    adjustPlace()
    const remove = openPanels.add(() => isClosing())
    return () => {
      remove()
      // The panel must close before another one opens, because they share the shade.
      panel.current?.close(kind !== 'menu')
    }
  }, [kind, isOpen, openPanels])

  return (
    <div ref={element} id={id} className={className} role="dialog">
      <FailureGuard onFailure={props.onClose}>{children}</FailureGuard>
    </div>
  )
}

interface KitParameters {
  readonly el: HTMLElement
  readonly targetEl: string
  readonly on: { readonly close: () => void; readonly closed: () => void }
}

function createPanel(kind: KitPanelProps['kind'], { targetEl, ...shared }: KitParameters) {
  // Only swipes on the bar move the panel, because elsewhere they scroll the page or mix a colour. A list without a bar
  // is pulled down from its beginning.
  const hasBar = shared.el.querySelector('.panel-bar') !== null
  const swipe = { swipeToClose: true, ...(hasBar && { swipeHandler: '.panel-bar' }) }
  // A swipe would discard what the user has typed there.
  if (kind === 'cover') return kit().popup.create({ ...shared, closeByBackdropClick: false, backdropUnique: true })
  if (kind === 'drawer') return kit().sheet.create({ ...shared, backdrop: true, closeByOutsideClick: false })
  if (kind === 'popup') return kit().popup.create({ ...shared, ...swipe, closeByBackdropClick: false })
  if (kind === 'sheet' || kind === 'list') {
    const isShaded = kind === 'list'
    // Otherwise the UI kit would still listen to clicks after the sheet is gone.
    const closing = { backdrop: isShaded, closeByOutsideClick: false, closeByBackdropClick: isShaded }
    return kit().sheet.create({ ...shared, ...swipe, ...closing })
  }
  const menu = kind === 'menu' && { backdrop: false, closeByBackdropClick: false }
  return kit().popover.create({ ...shared, targetEl, closeByOutsideClick: false, ...menu })
}
