/** Every family of commands, a line each. Whoever creates the command object imports this. */
import './cell-commands'
import './sheet-commands'
import './view-commands'
