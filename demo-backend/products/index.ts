import './lists'
import './save'
import './extras'
import './batch'
