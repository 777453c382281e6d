/** Panels as the UI kit moves them, with their focus and their name. */

import {
  createContext,
  type ReactNode,
  useContext,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { createPortal } from 'react-dom'
import { useServices } from '../services/services-context'
import { FailureGuard } from './failure-guard'
import { isKitStarted, kit, startKit } from './kit'
import { useLater } from './later'
import { takeFocus } from './panel-focus'

interface KitPanelProps {
  readonly kind: 'popup' | 'cover' | 'sheet' | 'list' | 'drawer' | 'popover' | 'menu'
  readonly isOpen: boolean
  readonly onClose: () => void
  readonly target: string
  readonly id?: string
  readonly className: string
  /** Name for screen readers. If it is missing, they read the panel's title. */
  readonly label?: string
  /** Id of the element whose name comes before the title. */
  readonly buttonId?: string | undefined
  /** Sets the position of a menu. The UI kit places all other kinds. */
  readonly place?: (panel: HTMLElement) => void
  readonly children: ReactNode
}

const PanelTitle = createContext<string | undefined>(undefined)

/**
 * Returns the id that the title of the panel around the caller must have, so that screen readers use it as the panel's
 * name.
 */
export const usePanelTitleId = () => useContext(PanelTitle)

/** Loads the UI kit when the first panel is wanted, and returns whether panels can already open. */
export function usePanelKit(isWanted: boolean, giveUp: () => void): boolean {
  useLater(startKit, isWanted && !isKitStarted(), giveUp)
  return isKitStarted()
}

/** Kinds of panels beside which the document can be used. All others take the focus. */
const kindsBesideDocument: readonly KitPanelProps['kind'][] = ['sheet', 'menu']
/** Kinds of panels that neither Escape nor a tap beside them closes. */
const kindsWithButtons: readonly KitPanelProps['kind'][] = ['popup', 'cover']

/** Panel that has no elements while it is closed. After closing, it keeps them until it has moved out of sight. */
export function KitPanel(props: KitPanelProps) {
  const [isShown, setIsShown] = useState(false)
  const canOpen = usePanelKit(props.isOpen, props.onClose)
  if (props.isOpen && canOpen && !isShown) setIsShown(true)
  if (!isShown) return null
  return createPortal(<ShownPanel {...props} onGone={() => setIsShown(false)} />, kit().el)
}

function ShownPanel(props: KitPanelProps & { readonly onGone: () => void }) {
  const { kind, isOpen, target, id, className, label, buttonId = '', children } = props
  const { openPanels, extension } = useServices()
  const titleId = useId()
  const isModal = !kindsBesideDocument.includes(kind)
  const element = useRef<HTMLDivElement>(null)
  const panel = useRef<ReturnType<typeof createPanel>>(undefined)
  const isRemoved = useEffectEvent(props.onGone)
  const isClosing = useEffectEvent(props.onClose)
  const place = useEffectEvent(() => element.current && props.place?.(element.current))

  useLayoutEffect(() => {
    if (!element.current) return undefined
    const created = createPanel(kind, {
      el: element.current,
      targetEl: target,
      on: { close: () => isClosing(), closed: () => isRemoved() },
    })
    // The UI kit calls this method when the panel opens and when the window changes its size.
    if (kind === 'menu') Object.assign(created, { resize: () => place() })
    panel.current = created
    // The UI kit closes a popover only if a finger has touched the shade around it, and not by a mouse.
    const shade = kind === 'popover' ? created.backdropEl : undefined
    const close = () => created.close()
    shade?.addEventListener('click', close)
    return () => {
      shade?.removeEventListener('click', close)
      // If the panel is removed while it is open, the UI kit's shade over the page must not stay.
      if (created.opened) created.close(false)
      created.destroy()
    }
  }, [kind, target])

  useLayoutEffect(() => {
    if (!isOpen) return undefined
    panel.current?.open(kind !== 'cover')
    const remove = openPanels.add(() => isClosing(), { closesOnEscape: !kindsWithButtons.includes(kind) })
    const giveFocusBack = isModal && element.current ? takeFocus(element.current, extension) : undefined
    return () => {
      remove()
      // The panel must close before another one opens, because they share the shade.
      panel.current?.close(kind !== 'menu')
      giveFocusBack?.()
    }
  }, [kind, isOpen, isModal, openPanels, extension])

  return (
    <div
      ref={element}
      id={id}
      className={className}
      role="dialog"
      aria-modal={isModal}
      aria-label={label}
      aria-labelledby={label === undefined ? `${buttonId} ${titleId}`.trim() : undefined}
      tabIndex={-1}
    >
      <FailureGuard onFailure={props.onClose}>
        <PanelTitle value={titleId}>{children}</PanelTitle>
      </FailureGuard>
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
    // If `closeByOutsideClick` were true, the UI kit would still listen to clicks after the sheet is gone.
    const closing = { backdrop: isShaded, closeByOutsideClick: false, closeByBackdropClick: isShaded }
    return kit().sheet.create({ ...shared, ...swipe, ...closing })
  }
  const menu = kind === 'menu' && { arrow: false, backdrop: false, closeByBackdropClick: false }
  return kit().popover.create({ ...shared, targetEl, closeByOutsideClick: false, ...menu })
}
