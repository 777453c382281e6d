/** All commands of the command object of text documents. Whoever makes one imports this. */
import './document-information'
import './paragraph-commands'
import './protection-commands'
import './table-commands'
import './table-previews'
import './text-commands'
