import './lists'
import './customerRules'
import './people'
import './companyRecords'
