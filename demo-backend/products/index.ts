import './lists'
import './save'
import './extras'
