import './tasks'
