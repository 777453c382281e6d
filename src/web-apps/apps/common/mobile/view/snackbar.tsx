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
export function Snackbar({ isShown, message, onClose }: SnackbarProps) {
  return (
    <FadeTransition isIn={isShown} duration={duration} isMountedOnDemand onEntered={onClose}>
      <div className="snackbar" role="status">
        {message}
      </div>
    </FadeTransition>
  )
}
