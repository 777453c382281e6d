/** All commands of the command object of PDF files. Whoever makes one imports this. */
import './annotation-commands'
import './clipboard-commands'
import './comment-commands'
import './drawing-commands'
import './page-commands'
import './search-commands'
import './table-commands'
import './view-commands'
