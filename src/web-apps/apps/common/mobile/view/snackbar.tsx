import { useEffect, useState } from 'react'
import { useServices } from '../services/services-context'
import { FadeTransition } from './fade-transition'
import './snackbar.css'

const duration = 1500

interface SnackbarProps {
  readonly isShown: boolean
  readonly message: string
  /** Called once the message has come: who shows it hides it then. */
  readonly onClose: () => void
}

/** A short message that comes and goes by itself. */
function Snackbar({ isShown, message, onClose }: SnackbarProps) {
  return (
    <FadeTransition isIn={isShown} duration={duration} isMountedOnDemand onEntered={onClose}>
      <div className="snackbar" role="status">
        {message}
      </div>
    </FadeTransition>
  )
}

/** Shows what needs to be said and no answer. */
export function Notices() {
  const { notifications } = useServices()
  const [text, setText] = useState('')
  const [isShown, setIsShown] = useState(false)
  useEffect(() => {
    const show = (notice: string) => {
      setText(notice)
      setIsShown(true)
    }
    notifications.on('notice', show)
    return () => notifications.off('notice', show)
  }, [notifications])
  return <Snackbar isShown={isShown} message={text} onClose={() => setIsShown(false)} />
}
