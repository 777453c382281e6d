import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Icon } from '../icons/icon'
import { useServices } from '../services/services-context'

/** Time for which the button must be held until it repeats, in ms. */
const holdDelay = 400
/** Interval of the first repetitions, in ms. */
const slowInterval = 150
/** Interval of all later repetitions, in ms. */
const fastInterval = 50
/** Number of repetitions after which the interval becomes shorter. */
const slowSteps = 8

interface StepButtonProps {
  readonly icon: string
  readonly label: string
  /** Id of the element that says what the button changes. */
  readonly titleId: string
  readonly onStep: () => void
}

/**
 * Button that makes one step for a tap, and repeats while it is held. All steps of a long press are undone together.
 */
export function StepButton({ icon, label, titleId, onStep }: StepButtonProps) {
  const { editorApi } = useServices()
  const button = useRef<HTMLButtonElement>(null)
  const hasRepeated = useRef(false)
  const [isPressed, setPressed] = useState(false)
  const repeat = useEffectEvent(() => {
    hasRepeated.current = true
    onStep()
  })
  useEffect(() => {
    if (!isPressed) return undefined
    const editor = editorApi.get()
    let count = 0
    const step = () => {
      // This also ends the repetition if another page covers the button, or if its panel closes.
      if (button.current?.closest(':disabled, [inert]')) return setPressed(false)
      if (count++ === 0) editor?.zyl_setPreviewPhase('start')
      repeat()
      // The time is counted from the end of a step, so that slow steps leave time for the finger and the screen.
      timer = setTimeout(step, count < slowSteps ? slowInterval : fastInterval)
    }
    let timer = setTimeout(step, holdDelay)
    return () => {
      clearTimeout(timer)
      if (count > 0) editor?.zyl_setPreviewPhase('off')
    }
  }, [isPressed, editorApi])

  const release = () => setPressed(false)
  return (
    <button
      ref={button}
      type="button"
      aria-label={label}
      aria-describedby={titleId}
      onPointerDown={event => {
        hasRepeated.current = false
        setPressed(event.button === 0)
      }}
      onPointerUp={release}
      onPointerCancel={release}
      onPointerLeave={release}
      onContextMenu={event => event.preventDefault()}
      onClick={({ detail }) => {
        // The click at the end of a long press is not another step. Clicks from the keyboard have the detail 0.
        if (!hasRepeated.current || detail === 0) onStep()
      }}
    >
      <Icon name={icon} />
    </button>
  )
}
