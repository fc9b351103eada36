// biome-ignore format: a list of names reads better as a block
export {
  Activity, Armchair, ArrowDown, ArrowDownAZ, ArrowDownToLine, ArrowDownWideNarrow, ArrowLeft, ArrowLeftRight,
  ArrowRight, ArrowUp, ArrowUpAZ, ArrowUpFromLine, AtSign, Award, BadgeCent, BadgePercent, Ban, Banknote, Bed,
  Bell, Bike, BookOpen, Building, Building2, Cake, Calculator, Calendar, CalendarDays, ChartColumn, Check,
  CheckCheck, ChefHat, ChevronDown, ChevronLeft, ChevronRight, ChevronUp, CircleAlert, CircleCheck, CircleDot,
  CircleMinus, CirclePlus, CircleX, ClipboardList, Clock, Clock3, Cloud, CloudUpload, Code,
  Coins, CookingPot, Copy, CreditCard, Delete, DoorOpen, Download, Drumstick, Ellipsis, EllipsisVertical,
  ExternalLink, Eye, EyeOff, FileText, Filter, FilterX, Flame, FlaskConical, FolderOpen, Gift, GitCommitHorizontal,
  Globe, GlobeOff, Grid2x2, GripVertical, HandCoins, Hash, History, Hourglass, IdCard, Image, ImageOff, Info,
  Landmark, Languages, Laptop, LayoutGrid, Link, List, ListChecks, Lock, LockOpen, LogIn, LogOut, Mail, Map,
  MapPin, Maximize, Merge, MessageSquare, Minus, Monitor, Network, Package, PackageOpen,
  Pencil, Percent, Phone, Plus, Power, Printer, QrCode, Receipt, ReceiptText, RefreshCw, Rocket, RotateCcw,
  SatelliteDish, Save, Scale, ScanBarcode, Scissors, Search, Send, Server, Settings, Share2, ShoppingBag,
  ShoppingCart, SlidersHorizontal, Smartphone, Split, Square, SquarePen, SquarePlus, SquareX, Star, StickyNote, Store,
  Tag, Tags, Terminal, Ticket, TicketPercent, Timer, Trash2, TrendingUp, TriangleAlert, Undo2, Unlink,
  User, UserCheck, UserMinus, UserPlus, UserRound, Users, Utensils, UtensilsCrossed, Vault, Wallet, Wifi, WifiOff, Workflow, Wrench, X,
} from 'lucide-react';
