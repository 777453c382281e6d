/** Panels over the page: from below on a phone, beside what opened them on a tablet. */

import { Popover, Popup } from 'framework7-react'
import { type ReactNode, useEffect, useRef } from 'react'
import { useServices } from '../main/services-context'

interface PanelProps {
  readonly isOpen: boolean
  /** Called once the panel is closed, by whatever it was closed. */
  readonly onClosed: () => void
  /** What it points at on a tablet, as a selector. */
  readonly target: string
  /** Its class on a phone, and its id on a tablet. */
  readonly phoneClass: string
  readonly tabletId: string
  readonly children: ReactNode
}

export function Panel({ isOpen, onClosed, target, phoneClass, tabletId, children }: PanelProps) {
  const { device, panels } = useServices()
  const release = useRef<() => void>(undefined)
  useEffect(() => {
    if (isOpen) release.current = panels.opened(onClosed)
    return () => release.current?.()
  }, [isOpen, panels, onClosed])

  if (device.isTablet) {
    return (
      <Popover id={tabletId} opened={isOpen} targetEl={target} closeByOutsideClick onPopoverClosed={onClosed}>
        {children}
      </Popover>
    )
  }
  return (
    <Popup className={phoneClass} opened={isOpen} swipeToClose onPopupClosed={onClosed}>
      {children}
    </Popup>
  )
}
