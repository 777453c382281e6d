/** All commands of the command object of presentations. Whoever makes one imports this. */
import './design-commands'
import './footer-commands'
import './master-commands'
import './slide-commands'
import './transition-commands'
