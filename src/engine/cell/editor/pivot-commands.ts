/** All that users can do with pivot tables. It comes with the first one. */
import '../pivot/sheet/pivot-look'
import '../view/pivot/pivot-layer'
import '../view/pivot/pivot-typing'
