import { cloneElement, type CSSProperties, type ReactElement, useEffect, useEffectEvent, useState } from 'react'

/** CSS classes of each state, with which style sheets fade the child. */
const classes = {
  beforeEntering: 'fade-enter',
  entering: 'fade-enter fade-enter-active',
  entered: 'fade-enter-done',
  leaving: 'fade-exit fade-exit-active',
  left: 'fade-exit-done',
} as const

interface FadeTransitionProps {
  readonly isIn: boolean
  /** Duration in ms. */
  readonly duration?: number
  /** Whether the child only exists while it is visible or fades. */
  readonly isMountedOnDemand?: boolean
  readonly onEntered?: () => void
  readonly children: ReactElement<{ readonly className?: string; readonly style?: CSSProperties }>
}

/** Fades its child in and out. */
export function FadeTransition(props: FadeTransitionProps) {
  const { isIn, duration = 300, isMountedOnDemand = false, onEntered, children } = props
  const [state, setState] = useState<keyof typeof classes>('left')
  const hasEntered = useEffectEvent(() => onEntered?.())
  if (isIn && (state === 'left' || state === 'leaving')) setState('beforeEntering')
  if (!isIn && state !== 'left' && state !== 'leaving') setState('leaving')
  useEffect(() => {
    if (state === 'beforeEntering') {
      // The browser must paint the initial state before the transition begins.
      const frame = requestAnimationFrame(() => setState('entering'))
      return () => cancelAnimationFrame(frame)
    }
    if (state !== 'entering' && state !== 'leaving') return undefined
    const timer = setTimeout(() => {
      setState(state === 'entering' ? 'entered' : 'left')
      if (state === 'entering') hasEntered()
    }, duration)
    return () => clearTimeout(timer)
  }, [state, duration])
  if (isMountedOnDemand && state === 'left') return null
  const { className = '', style } = children.props
  return cloneElement(children, {
    className: `${className} ${classes[state]}`.trim(),
    style: { ...style, transitionDuration: `${duration}ms` },
  })
}
