import './names'
import './mining'
import './orders'
import './tasks'
