import './lists'
import './customerRules'
import './people'
