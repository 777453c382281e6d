/**
 * Imports the modules that register records of this file format. Those for form controls, pivot tables and slicers are
 * only loaded when a file needs them.
 */
import './cell-metadata'
import './column-runs'
import './comments-and-persons'
import './defined-names'
import './external-links'
import './macros'
import './merged-areas'
import './named-sheet-views'
import './old-rows'
import './page-records'
import './protection-records'
import './rule-records'
import './sheet-drawings'
import './tables-and-filters'
import './theme-and-pictures'
import './timelines'
import './workbook-table'
import './worksheet-table'
