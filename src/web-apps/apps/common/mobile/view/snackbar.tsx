import { useEffect, useState } from 'react'
import { useServices } from '../services/services-context'
import { FadeTransition } from './fade-transition'
import './snackbar.css'

const duration = 1500

interface SnackbarProps {
  readonly isShown: boolean
  readonly message: string
  /** Called when the message has faded in. The caller then hides it. */
  readonly onClose: () => void
}

/** Short message that appears and disappears by itself. */
function Snackbar({ isShown, message, onClose }: SnackbarProps) {
  return (
    <FadeTransition isIn={isShown} duration={duration} isMountedOnDemand onEntered={onClose}>
      <div className="snackbar" role="status">
        {message}
      </div>
    </FadeTransition>
  )
}

/** Shows notices, which need no reply from the user. */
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
