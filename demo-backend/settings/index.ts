import './lists'
import './customerRules'
