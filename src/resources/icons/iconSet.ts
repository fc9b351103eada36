// biome-ignore format: a list of names reads better as a block
export {
  Activity, Armchair, ArrowDown, ArrowDownAZ, ArrowDownToLine, ArrowDownWideNarrow, ArrowLeft, ArrowLeftRight,
  ArrowRight, ArrowUp, ArrowUpAZ, ArrowUpDown, ArrowUpFromLine, AtSign, Award, BadgeCent, BadgePercent, Ban, Banknote, Bed,
  Bell, BellOff, Bike, BookOpen, Building, Building2, Cake, Calculator, Calendar, CalendarDays, ChartColumn, Check,
  CheckCheck, ChefHat, ChevronDown, ChevronLeft, ChevronRight, ChevronUp, Circle, CircleAlert, CircleCheck, CircleDot,
  CircleMinus, CirclePause, CirclePlus, CircleX, ClipboardList, Clock, Clock3, Cloud, CloudOff, CloudUpload, Code,
  Coins, CookingPot, Copy, CreditCard, Crown, Delete, DoorOpen, Download, Drumstick, Ellipsis, EllipsisVertical,
  ExternalLink, Eye, EyeOff, FileText, Filter, FilterX, Flame, FlaskConical, FolderOpen, Gift, GitCommitHorizontal,
  Globe, GlobeOff, Grid2x2, GripVertical, HandCoins, Hash, History, Hourglass, IdCard, Image, ImageOff, Info,
  KeyRound, Landmark, Languages, Laptop, LayoutGrid, Link, List, ListChecks, Lock, LockOpen, LogIn, LogOut, Mail, Map,
  MapPin, Maximize, Merge, MessageSquare, MessageSquareText, Minimize, Minus, Monitor, Network, Package, PackageOpen,
  Pencil, Percent, Phone, Play, Plus, Power, Printer, QrCode, Receipt, ReceiptText, RefreshCw, Rocket, RotateCcw,
  SatelliteDish, Save, Scale, ScanBarcode, Scissors, Search, Send, Server, Settings, Share2, ShieldCheck, ShoppingBag,
  ShoppingCart, SlidersHorizontal, Smartphone, Split, Square, SquarePen, SquarePlus, SquareX, Star, StickyNote, Store,
  Tag, Tags, Terminal, Ticket, TicketPercent, Timer, Trash2, TrendingDown, TrendingUp, TriangleAlert, Undo2, Unlink,
  User, UserCheck, UserMinus, UserPlus, UserRound, Users, Utensils, UtensilsCrossed, Vault, Volume2, VolumeX, Wallet, Wifi, WifiOff, Workflow, Wrench, X,
  ZoomIn, ZoomOut,
} from 'lucide-react';
