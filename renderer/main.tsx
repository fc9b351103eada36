import './styles';
import { startUp } from '@/core/root/startUp';

const container = document.getElementById('root');
if (container) void startUp(container);
