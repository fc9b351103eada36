import './styles';
import { startUp } from '@/root/startUp';

const container = document.getElementById('root');
if (container) void startUp(container);
