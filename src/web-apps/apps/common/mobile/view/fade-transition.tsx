import { cloneElement, type CSSProperties, type ReactElement, useEffect, useEffectEvent, useState } from 'react'

/** The classes of each state, by which style sheets fade. */
const classes = {
  beforeEntering: 'fade-enter',
  entering: 'fade-enter fade-enter-active',
  entered: 'fade-enter-done',
  leaving: 'fade-exit fade-exit-active',
  left: 'fade-exit-done',
} as const

interface FadeTransitionProps {
  readonly isIn: boolean
  /** In ms. */
  readonly duration?: number
  /** The child exists only while it shows or fades. */
  readonly isMountedOnDemand?: boolean
  readonly onEntered?: () => void
  readonly children: ReactElement<{ readonly className?: string; readonly style?: CSSProperties }>
}

/** Its child fades in and out. */
export function FadeTransition(props: FadeTransitionProps) {
  const { isIn, duration = 300, isMountedOnDemand = false, onEntered, children } = props
  const [state, setState] = useState<keyof typeof classes>('left')
  const hasEntered = useEffectEvent(() => onEntered?.())
  if (isIn && (state === 'left' || state === 'leaving')) setState('beforeEntering')
  if (!isIn && state !== 'left' && state !== 'leaving') setState('leaving')
  useEffect(() => {
    if (state === 'beforeEntering') {
      // The browser has to see where the change begins.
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
