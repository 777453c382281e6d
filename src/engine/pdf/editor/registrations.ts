/** All commands of the command object of PDF files. Whoever makes one imports this. */
import './clipboard-commands'
import './search-commands'
import './view-commands'
