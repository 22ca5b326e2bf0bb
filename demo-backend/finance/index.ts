import './lists'
