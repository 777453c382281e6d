import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Icon } from '../icons/icon'
import { useServices } from '../services/services-context'

/** In milliseconds. */
const holdDelay = 400
const slowInterval = 150
const fastInterval = 50
/** So many repetitions are slow. */
const slowSteps = 8

interface StepButtonProps {
  readonly icon: string
  readonly label: string
  readonly onStep: () => void
}

/** Makes one step for a tap. While it is held it repeats, and all of that is undone at once. */
export function StepButton({ icon, label, onStep }: StepButtonProps) {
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
      // So is a page that another one covers, and a panel that closes.
      if (button.current?.closest(':disabled, [inert]')) return setPressed(false)
      if (count++ === 0) editor?.zyl_setPreviewPhase('start')
      repeat()
      // Counted from here, so that slow steps leave time for the finger and the screen.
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
      onPointerDown={event => {
        hasRepeated.current = false
        setPressed(event.button === 0)
      }}
      onPointerUp={release}
      onPointerCancel={release}
      onPointerLeave={release}
      onContextMenu={event => event.preventDefault()}
      onClick={({ detail }) => {
        // The click that ends a hold is no further step; one from the keyboard has no detail.
        if (!hasRepeated.current || detail === 0) onStep()
      }}
    >
      <Icon name={icon} />
    </button>
  )
}
