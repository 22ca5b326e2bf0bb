import './content'
