/** Panels over the page. On a phone they open from below, and on a tablet beside the button that opened them. */

import { createContext, type ReactNode, useContext } from 'react'
import { useServices } from '../services/services-context'
import { KitPanel } from './kit-panel'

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
  /** Name for screen readers, if the content has no title. */
  readonly label?: string
  /** Id of the button whose name comes before the title. The titles of tabs alone don't say what the panel is for. */
  readonly buttonId?: string | undefined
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

/**
 * Popup that takes the whole screen of a phone, or the middle of a tablet's screen. Neither Escape nor a tap beside it
 * closes it.
 */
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
  /** Name for screen readers. */
  readonly label: string
  /** Sets the position of the menu. Also called when the window has changed its size. */
  readonly place: (menu: HTMLElement) => void
  readonly children: ReactNode
}

/** Row of commands beside a point of the document. The document can still be touched. */
export function PopMenu({ children, ...rest }: MenuProps) {
  return (
    <KitPanel kind="menu" className="popover pop-menu" {...rest}>
      <div className="pop-menu-items">{children}</div>
    </KitPanel>
  )
}
